#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Zel {

// The look of a touch slider or knob, which owns it.
class SliderPainter {
public:
    virtual ~SliderPainter() = default;

    // The proportion is the value's place in its range, from 0 to 1.
    virtual void paint(juce::Graphics& g, juce::Rectangle<int> area, double proportion) = 0;
    // Returns the pixels of drag that span the range, given the slider's length.
    virtual int adjustDragLength(int pixels) const { return pixels; }
};

// For a slider whose value is shown by something else.
class TouchSliderNullPainter final : public SliderPainter {
public:
    void paint(juce::Graphics&, juce::Rectangle<int>, double) override {}
};

}  // namespace Zel
