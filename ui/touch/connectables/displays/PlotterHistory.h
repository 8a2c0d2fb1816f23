#pragma once

#include <span>

#include "ui/touch/records/classic/ConnectablePlotterData.h"

namespace Zel {

// The picture of a plotter's earlier arrays. Each is a strip whose opacity follows the values, and older
// strips scroll away.
class PlotterHistory {
public:
    explicit PlotterHistory(const ConnectablePlotterData& data);

    // Expects 50 calls a second, and returns whether the picture has changed. A new size starts a new
    // picture.
    bool advance(std::span<const float> values, juce::Rectangle<int> controlBounds,
                 juce::Rectangle<int> imageBounds);

    const juce::Image& getImage() const { return image; }  // null before the first strip

private:
    using Direction = ConnectablePlotterData::Direction;

    bool scrollsVertically() const { return direction == Direction::Up || direction == Direction::Down; }
    juce::Rectangle<int> scroll(int pixels);  // returns the strip that has become free
    juce::ColourGradient makeGradient(std::span<const float> values) const;

    const Direction direction;
    const juce::Colour firstColour, lastColour;
    const float seconds;
    const int updatesPerStrip;
    juce::Image image;
    float pendingPixels = 0.0f;
    int pendingUpdates = 0;
};

}  // namespace Zel
