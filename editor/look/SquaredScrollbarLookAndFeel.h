#pragma once

#include "editor/look/DrexLookAndFeel.h"

namespace Zel {

// The scroll bars of the page's viewport, and sliders that match them.
class SquaredScrollbarLookAndFeel : public DrexLookAndFeel {
public:
    void drawScrollbar(juce::Graphics&, juce::ScrollBar&, int x, int y, int width, int height,
                       bool isVertical, int thumbStart, int thumbSize, bool isHovered, bool isDown) override;

    void drawLinearSlider(juce::Graphics&, int x, int y, int width, int height, float position,
                          float minPosition, float maxPosition, juce::Slider::SliderStyle,
                          juce::Slider&) override;
    void drawLinearSliderBackground(juce::Graphics&, int x, int y, int width, int height, float position,
                                    float minPosition, float maxPosition, juce::Slider::SliderStyle,
                                    juce::Slider&) override;
    void drawLinearSliderThumb(juce::Graphics&, int x, int y, int width, int height, float position,
                               float minPosition, float maxPosition, juce::Slider::SliderStyle,
                               juce::Slider&) override;
};

}  // namespace Zel
