#pragma once

#include "ui/touch/painters/SliderPainter.h"
#include "ui/touch/values/TouchSliderTypes.h"

namespace Zel {

// A picture that slides along the area, at its own size.
class TouchSliderThumbOnlyPainter : public SliderPainter {
public:
    TouchSliderThumbOnlyPainter(juce::Image thumb, bool vertical)
        : thumb(std::move(thumb)), vertical(vertical) {}
    void paint(juce::Graphics& g, juce::Rectangle<int> area, double proportion) override;

protected:
    const juce::Image thumb;
    const bool vertical;
};

// A thumb on a thin track. It stays under the finger during a drag.
class TouchSliderTrackAndThumbPainter final : public TouchSliderThumbOnlyPainter {
public:
    using TouchSliderThumbOnlyPainter::TouchSliderThumbOnlyPainter;
    void paint(juce::Graphics& g, juce::Rectangle<int> area, double proportion) override;
    int adjustDragLength(int pixels) const override;
};

// A thumb that uncovers a second picture as it moves.
class TouchSliderRevealAndThumbPainter final : public TouchSliderThumbOnlyPainter {
public:
    TouchSliderRevealAndThumbPainter(juce::Image thumb, juce::Image revealed, bool vertical, RevealType type)
        : TouchSliderThumbOnlyPainter(std::move(thumb), vertical),
          revealed(std::move(revealed)),
          type(type) {}
    void paint(juce::Graphics& g, juce::Rectangle<int> area, double proportion) override;

private:
    const juce::Image revealed;
    const RevealType type;
};

}  // namespace Zel
