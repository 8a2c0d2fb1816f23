#pragma once

#include "ui/touch/painters/SliderPainter.h"
#include "ui/touch/values/TouchPalette.h"

namespace Zel {

// A box that fills with the value, from its start or, if bipolar, from its middle.
class TouchSliderBarPainter final : public SliderPainter {
public:
    // The bar is centred and takes barFraction of the slider's length.
    TouchSliderBarPainter(bool vertical, bool bipolar, float barFraction = 1.0f,
                          ColourBarColours colours = {})
        : vertical(vertical), bipolar(bipolar), barFraction(barFraction), colours(colours) {}

    void paint(juce::Graphics& g, juce::Rectangle<int> area, double proportion) override;
    int adjustDragLength(int pixels) const override { return int(float(pixels) * barFraction); }

private:
    const bool vertical, bipolar;
    const float barFraction;
    const ColourBarColours colours;
};

}  // namespace Zel
