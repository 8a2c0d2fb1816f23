#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "plugin/signals/Notifier.h"
#include "plugin/signals/Property.h"

namespace Zel {

class TaggedSlider;
class TooltipComponent;

class TaggedSliderListener : public Trackable {
public:
    virtual ~TaggedSliderListener() = default;
    virtual void sliderPressedOrReleased(TaggedSlider* slider, bool pressed) = 0;
};

// A JUCE slider with a number that identifies it and a tooltip that shows its value.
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

    const int tag;
    Notifier<TaggedSliderListener> pressListeners;
    Property<juce::String> valueText;
    bool showTooltip = true;

private:
    std::unique_ptr<TooltipComponent> tooltip;  // made on first use
    bool mouseIsDown = false;
};

}  // namespace Zel
