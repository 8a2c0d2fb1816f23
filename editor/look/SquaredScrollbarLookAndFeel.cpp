#include "editor/look/SquaredScrollbarLookAndFeel.h"

#include "editor/style/Palette.h"

namespace Zel {

void SquaredScrollbarLookAndFeel::drawScrollbar(juce::Graphics& g, juce::ScrollBar&, int x, int y, int width,
                                                int height, bool isVertical, int thumbStart, int thumbSize,
                                                bool, bool) {
    const juce::Rectangle bar(x, y, width, height);
    const int inset = std::min(4, ((isVertical ? width : height) - 4) / 2);
    const auto thumb = isVertical ? juce::Rectangle(x + 1, thumbStart, width - 1, thumbSize)
                                  : juce::Rectangle(thumbStart, y + 1, thumbSize, height - 1);
    g.fillAll(paletteColour(158));
    g.setColour(paletteColour(16));
    g.fillRoundedRectangle(thumb.reduced(inset).toFloat(), 1.0f);
    g.setColour(juce::Colours::black);
    g.fillRect(isVertical ? bar.withWidth(1) : bar.withHeight(1));
}

void SquaredScrollbarLookAndFeel::drawLinearSlider(juce::Graphics& g, int x, int y, int width, int height,
                                                   float position, float minPosition, float maxPosition,
                                                   juce::Slider::SliderStyle style, juce::Slider& slider) {
    drawLinearSliderBackground(g, x, y, width, height, position, minPosition, maxPosition, style, slider);
    drawLinearSliderThumb(g, x, y, width, height, position, minPosition, maxPosition, style, slider);
}

void SquaredScrollbarLookAndFeel::drawLinearSliderBackground(juce::Graphics& g, int x, int y, int width,
                                                             int height, float, float, float,
                                                             juce::Slider::SliderStyle,
                                                             juce::Slider& slider) {
    const auto track = juce::Rectangle(x, y, width, height).toFloat();
    g.setColour(slider.findColour(juce::Slider::backgroundColourId));
    g.fillRect(track);

    // The ramp is widest at the maximum, which is at the right or at the top.
    g.setColour(paletteColour(16).darker(0.5f));
    fillTriangle(g, slider.isVertical() ? track.getTopLeft() : track.getBottomLeft(), track.getTopRight(),
                 track.getBottomRight());

    g.setColour(juce::Colours::black);
    g.fillRect(track.withHeight(1.0f));
    g.fillRect(track.withWidth(1.0f));
}

void SquaredScrollbarLookAndFeel::drawLinearSliderThumb(juce::Graphics& g, int x, int y, int width,
                                                        int height, float, float, float,
                                                        juce::Slider::SliderStyle, juce::Slider& slider) {
    constexpr float pointerWidth = 8.0f;
    const bool isVertical = slider.isVertical();
    const float length = float(isVertical ? height : width), thickness = float(isVertical ? width : height);
    const float proportion = float(slider.valueToProportionOfLength(slider.getValue()));
    const float start = (length - 9.0f) * (isVertical ? 1.0f - proportion : proportion) + 1.0f;
    const float middle = start + pointerWidth / 2;

    // The thumb is drawn for a horizontal slider, and mirrored at the diagonal for a vertical one.
    const juce::Graphics::ScopedSaveState state(g);
    g.setOrigin(x, y);
    if (isVertical) g.addTransform({0.0f, 1.0f, 0.0f, 1.0f, 0.0f, 0.0f});

    const auto fillPointer = [&](juce::Colour colour, float top) {
        g.setColour(colour);
        fillTriangle(g, {start, top}, {start + pointerWidth, top}, {middle, top + pointerWidth / 2});
    };
    fillPointer(slider.findColour(juce::Slider::backgroundColourId), 2.0f);
    fillPointer(paletteColour(16), 1.0f);
    g.drawLine(middle, 1.0f, middle, thickness);
}

}  // namespace Zel
