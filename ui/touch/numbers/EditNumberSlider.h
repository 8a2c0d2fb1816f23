#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <memory>
#include <optional>

#include "plugin/signals/Notifier.h"
#include "ui/touch/input/UnboundedDrag.h"

namespace Zel {

class EditNumberSlider;

class EditNumberSliderListener : public Trackable {
public:
    virtual ~EditNumberSliderListener() = default;
    virtual void editNumberSliderChanged(EditNumberSlider* slider) = 0;  // may delete it
};

// A number that can be dragged up and down, typed after a click, and reset by an Alt-click.
class EditNumberSlider : public juce::Label {
public:
    explicit EditNumberSlider(const juce::String& name);

    using Label::addListener;
    void addListener(EditNumberSliderListener* listener) { listeners->addListener(listener); }

    // Notifies the listeners only of a value that is new once it is clamped to the range.
    void setValue(float newValue, bool notify);
    float getValue() const { return value; }
    void setRange(float newMinimum, float newMaximum, float newStepPerPixel);

protected:
    virtual void updateText();
    virtual float getResetValue() const { return 0.0f; }

    void paint(juce::Graphics& g) override;
    void enablementChanged() override;
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;
    void editorShown(juce::TextEditor* editor) override;
    void textEditorReturnKeyPressed(juce::TextEditor& editor) override;

private:
    using Listeners = Notifier<EditNumberSliderListener>;

    float clampToRange(float x) const { return std::min(maximum, std::max(minimum, x)); }

    const std::shared_ptr<Listeners> listeners = std::make_shared<Listeners>();  // shared with setValue
    float value = 0.0f;
    float minimum = 1.0f, maximum = 100.0f;
    float stepPerPixel = 0.5f;
    std::optional<float> dragStartValue;  // while the mouse is down
    UnboundedDrag unboundedDrag;
};

}  // namespace Zel
