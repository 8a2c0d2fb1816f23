/*
 * Wraps the fills, outlines, text settings and image draws that the touch widgets repeat. Apart
 * from drawTintedImage, each function changes the colour, opacity or font of the Graphics object
 * and does not restore it, so later drawing inherits the change.
 */
#include "ui/touch/look/Drawing.h"

namespace Zel::TouchDrawing {

void outlineRounded(juce::Graphics& g, juce::Rectangle<float> area, juce::Colour colour) {
    g.setColour(colour);
    g.drawRoundedRectangle(area.reduced(0.5f), cornerSize, 1.0f);
}

void fillRounded(juce::Graphics& g, juce::Rectangle<float> area, juce::Colour colour, float corner) {
    g.setColour(colour);
    g.fillRoundedRectangle(area, corner);
}

void fillArea(juce::Graphics& g, juce::Rectangle<int> area, juce::Colour colour) {
    // The colour is set even when the area is empty and nothing is filled.
    g.setColour(colour);
    if (!area.isEmpty()) g.fillRect(area);
}

void setText(juce::Graphics& g, int fontStyle, float fontHeight, juce::Colour colour) {
    g.setFont(titilliumWebFont(fontStyle, fontHeight));
    g.setColour(colour);
}

void drawImage(juce::Graphics& g, const juce::Image& image, juce::Rectangle<int> area,
               juce::RectanglePlacement placement) {
    g.setOpacity(1.0f);  // images take the opacity of the last colour
    g.drawImage(image, area.toFloat(), placement);
}

void drawTintedImage(juce::Graphics& g, const juce::Image& image, juce::Rectangle<int> area,
                     juce::RectanglePlacement placement) {
    // Nothing here sets the colour, so the caller has to do it first.
    g.drawImage(image, area.toFloat(), placement, true);
}

}  // namespace Zel::TouchDrawing
