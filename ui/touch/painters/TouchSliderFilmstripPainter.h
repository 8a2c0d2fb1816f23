#pragma once

#include "ui/touch/filmstrips/FilmStripFrame.h"
#include "ui/touch/painters/SliderPainter.h"

namespace Zel {

// Draws the frame of a film strip that belongs to the value, unscaled at the area's top left.
class TouchSliderFilmstripPainter final : public SliderPainter {
public:
    TouchSliderFilmstripPainter(SharedFilmStrip strip, bool reversed, ConstProperty<bool>* ownerActive)
        : frame(std::move(strip), ownerActive), reversed(reversed) {}

    void paint(juce::Graphics& g, juce::Rectangle<int> area, double proportion) override {
        const int index = frame.indexAt(proportion);
        frame.select(reversed ? frame.getNumFrames() - 1 - index : index);
        frame.paint(g, frame.getFrameBounds() + area.getPosition());
    }

private:
    FilmStripFrame frame;
    const bool reversed;
};

}  // namespace Zel
