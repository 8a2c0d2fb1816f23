#pragma once

#include "ui/touch/painters/SliderPainter.h"

namespace Zel {

// A disc with a ring that fills with the value.
class TouchKnobRingValuePainter final : public SliderPainter {
public:
    TouchKnobRingValuePainter(double arcDegrees, bool bipolar) : arcDegrees(arcDegrees), bipolar(bipolar) {}
    void paint(juce::Graphics& g, juce::Rectangle<int> area, double proportion) override;

private:
    const double arcDegrees;
    const bool bipolar;
};

// A picture that turns in front of one that stands still. At scale 1, the larger of them fits the area.
class TouchKnobRotatingImagePainter final : public SliderPainter {
public:
    TouchKnobRotatingImagePainter(double arcDegrees, juce::Image background, juce::Image rotating,
                                  float scale)
        : arcDegrees(arcDegrees),
          background(std::move(background)),
          rotating(std::move(rotating)),
          scale(scale) {}
    void paint(juce::Graphics& g, juce::Rectangle<int> area, double proportion) override;

private:
    const double arcDegrees;
    const juce::Image background, rotating;
    const float scale;
};

}  // namespace Zel
