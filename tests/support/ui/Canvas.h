#pragma once

#include <functional>

#include "tests/support/ui/TestWindow.h"

namespace Zel {

// Returns what a function draws on a transparent image. With a name, it is a snapshot like those of
// snapshotOf.
inline juce::Image drawnBy(int width, int height, const std::function<void(juce::Graphics&)>& draw,
                           const juce::String& name = {}) {
    struct Canvas : juce::Component {
        void paint(juce::Graphics& g) override { draw(g); }
        std::function<void(juce::Graphics&)> draw;
    } canvas;
    canvas.draw = draw;
    canvas.setSize(width, height);
    return snapshotOf(canvas, name);
}

// The smallest rectangle around all pixels of exactly this colour, as "x y width height".
inline std::string areaOfColour(const juce::Image& image, juce::Colour colour) {
    juce::Rectangle<int> area;
    for (int y = 0; y < image.getHeight(); ++y)
        for (int x = 0; x < image.getWidth(); ++x)
            if (image.getPixelAt(x, y) == colour) area = area.getUnion({x, y, 1, 1});
    return area.toString().toStdString();
}

}  // namespace Zel
