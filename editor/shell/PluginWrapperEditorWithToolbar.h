#pragma once

#include "editor/shell/PluginWrapperEditorToolbar.h"

namespace Zel {

// The frame of a designed editor: the toolbar along the top, and the window's scale, which it keeps in the
// user's settings. A subclass fills the area below the toolbar, and applies getGuiScale in its constructor.
class PluginWrapperEditorWithToolbar : public juce::AudioProcessorEditor, public TypedSignalListener<void> {
public:
    static constexpr int toolbarHeight = 35;

    explicit PluginWrapperEditorWithToolbar(const EditorServices& services);

    PluginWrapperEditorToolbar& getToolbar() { return toolbar; }
    float getGuiScale() const { return toolbar.scale.get(); }

    void paint(juce::Graphics& g) override;
    void resized() override;  // places the toolbar

protected:
    // Called when the user picks another scale. This one stores it; an override calls it and then rescales.
    virtual void setGuiScale(float scale);

    juce::Rectangle<int> getAreaBelowToolbar() const {
        return getLocalBounds().withTrimmedTop(toolbarHeight);
    }

private:
    juce::PropertiesFile& settings;
    PluginWrapperEditorToolbar toolbar;
};

}  // namespace Zel
