#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "plugin/signals/Notifier.h"

namespace Zel {

class EditNumberSlider;

class EditNumberSliderListener : public Trackable {
public:
    virtual ~EditNumberSliderListener() = default;
    virtual void editNumberSliderChanged(EditNumberSlider* slider) = 0;
};

// A number that can be dragged up and down, typed after a click, and reset to 0 by an Alt-click.
class EditNumberSlider : public juce::Label {
public:
    explicit EditNumberSlider(const juce::String& name);

    // Listeners are notified only if that is asked for and the clamped value is new.
    virtual void setValue(float newValue, bool notify);
    float getValue() const { return value; }
    void setRange(float newMinimum, float newMaximum, float newStepPerPixel);

    Notifier<EditNumberSliderListener> valueListeners;

protected:
    virtual void updateText();

    void paint(juce::Graphics& g) override;
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;
    void enablementChanged() override;
    void editorShown(juce::TextEditor* editor) override;
    void textEditorReturnKeyPressed(juce::TextEditor& editor) override;

private:
    float value = 0.0f;
    float minimum = 1.0f, maximum = 100.0f;
    float stepPerPixel = 0.5f;
    std::optional<float> dragStartValue;  // while the mouse is down
};

// Draws a small plus above a minus at the right end of the area, in the current colour.
void drawPlusMinusHint(juce::Graphics& g, juce::Rectangle<int> area);

}  // namespace Zel
