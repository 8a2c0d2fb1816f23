#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "plugin/signals/Property.h"

namespace Zel {

class TooltipComponent;

// A JUCE slider with a number that identifies it and a tooltip that shows its value. Unlike JUCE's own
// listeners, those of its signals may delete it.
class TaggedSlider : public juce::Slider {
public:
    explicit TaggedSlider(int tag);
    ~TaggedSlider() override;

    // Sends no notification. During a drag only the text is taken, so that the drag isn't disturbed.
    void setValueAndText(double value, const juce::String& text);

    void mouseEnter(const juce::MouseEvent& event) override;
    void mouseExit(const juce::MouseEvent& event) override;
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;
    void valueChanged() override;

    const int tag;
    Signal<bool> pressed;  // false at the release
    Signal<> moved;        // by the user
    Property<juce::String> valueText;
    bool showTooltip = true;

protected:
    void changeByUser(const std::function<void()>& change);

private:
    std::unique_ptr<TooltipComponent> tooltip;  // made on first use
    bool mouseIsDown = false;
    bool isChanging = false;  // JUCE is at work on the slider
    bool hasMoved = false;    // in the meantime
};

}  // namespace Zel
