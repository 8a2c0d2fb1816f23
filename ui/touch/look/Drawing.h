#pragma once

#include <juce_graphics/juce_graphics.h>

#include "editor/style/Fonts.h"

// What the drawings of the touch widgets have in common.

namespace Zel {

// The widgets give the size of a text as the height of its capitals.
inline constexpr float fontHeightForCapHeight(float capHeight) {
    return capHeight / 0.65746087f;
}

namespace TouchDrawing {

inline constexpr float cornerSize = 5.0f;

// Centred, at the image's own size.
inline const juce::RectanglePlacement unscaled{juce::RectanglePlacement::centred |
                                               juce::RectanglePlacement::doNotResize};

// The outline is moved in by half a pixel, so that a thin line covers whole pixels.
void outlineRounded(juce::Graphics& g, juce::Rectangle<float> area, juce::Colour colour);
void fillRounded(juce::Graphics& g, juce::Rectangle<float> area, juce::Colour colour,
                 float corner = cornerSize);
void fillArea(juce::Graphics& g, juce::Rectangle<int> area, juce::Colour colour);

void setText(juce::Graphics& g, int fontStyle, float fontHeight, juce::Colour colour);

// A tinted image is drawn in the current colour, through its alpha channel.
void drawImage(juce::Graphics& g, const juce::Image& image, juce::Rectangle<int> area,
               juce::RectanglePlacement placement = unscaled);
void drawTintedImage(juce::Graphics& g, const juce::Image& image, juce::Rectangle<int> area,
                     juce::RectanglePlacement placement = unscaled);

}  // namespace TouchDrawing

}  // namespace Zel
