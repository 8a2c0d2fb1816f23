#pragma once

#include <memory>

#include "ui/touch/input/EnableableBase.h"
#include "ui/touch/input/TouchHWFocusable.h"

namespace Zel {

// The strip at the top of an overlay: an icon, a title and a subtitle. Clicks pass through it to the overlay.
class TouchOverlayTitlebar : public TouchHWFocusablesContainer,
                             public EnableableBase<LockingPolicies::UIThreadOnly> {
public:
    // What a title bar needs of a component in which the title is edited.
    class Editor : public juce::Component {
    public:
        virtual void setText(const juce::String& text, juce::Justification justification) = 0;
        virtual void setLimits(int maxLength, const juce::String& allowedCharacters) = 0;
        virtual bool isEditing() const = 0;
    };

    static constexpr int standardHeight = 110;

    explicit TouchOverlayTitlebar(const juce::String& initialTitle = {});

    void setIcon(const juce::Image& newIcon);

    // Both take the place of the painted texts. Nothing here sets them. Without an editor, the calls below do
    // nothing.
    void setEditor(std::unique_ptr<juce::Component> newTitleComponent, std::unique_ptr<Editor> newEditor);
    void setEditorText(const juce::String& text);
    void setEditorLimits(int maxLength, const juce::String& allowedCharacters);
    bool isEditing() const { return editor && editor->isEditing(); }

    void resized() override;

    Property<juce::String> title, subtitle;
    int titleWidth = 0;  // 0 stands for all that the icon leaves

protected:
    void paintBelowFocusHighlight(juce::Graphics& g) override;

private:
    juce::Image icon;
    std::unique_ptr<juce::Component> titleComponent;
    std::unique_ptr<Editor> editor;
};

}  // namespace Zel
