/*
 * Inline helpers paint plates, strokes, triangles and text on a juce::Graphics, and one more
 * builds both states of a button from a single drawing function. The painters set the colour they
 * need and leave it set, so a caller has to choose its own again before it draws directly. Sizes
 * and positions are in the coordinates of whatever transform is active.
 */
#pragma once

#include "tools/content/pages/Picture.h"

// What the files that draw pictures share.
namespace Pages::Pictures {

using Box = juce::Rectangle<float>;
using Spot = juce::Point<float>;
using juce::Colour;
using juce::Graphics;

inline constexpr float cornerRadius = 2.5f;  // that of the plates, which the page draws itself

inline void fillPlate(Graphics& g, Box box, Colour colour) {
    g.setColour(colour);
    g.fillRoundedRectangle(box, cornerRadius);
}

inline void stroke(Graphics& g, const juce::Path& path, Colour colour, float thickness) {
    g.setColour(colour);
    g.strokePath(path, {thickness, juce::PathStrokeType::curved, juce::PathStrokeType::rounded});
}

// Needs at least one spot, since the first is read unchecked.
inline juce::Path polyline(std::initializer_list<Spot> spots) {
    juce::Path path;
    path.startNewSubPath(*spots.begin());
    for (const Spot* spot = spots.begin() + 1; spot != spots.end(); ++spot) path.lineTo(*spot);
    return path;
}

inline void fillTriangle(Graphics& g, Spot a, Spot b, Spot c, Colour colour) {
    juce::Path path;
    path.addTriangle(a, b, c);
    g.setColour(colour);
    g.fillPath(path);
}

inline void drawText(Graphics& g, const juce::String& words, Box box, const TextStyle& style,
                     juce::Justification justification = juce::Justification::centred) {
    g.setFont(style.createFont());
    g.setColour(style.colour);
    g.drawText(words, box, justification, false);
}

// The lambdas copy draw, so the faces don't depend on the caller's function object.
inline ButtonFaces faces(const std::string& name, int width, int height,
                         const std::function<void(Graphics&, Box, bool isOn)>& draw) {
    return {{name + "-off", width, height, [=](Graphics& g, Box box, int) { draw(g, box, false); }},
            {name + "-on", width, height, [=](Graphics& g, Box box, int) { draw(g, box, true); }}};
}

}  // namespace Pages::Pictures
