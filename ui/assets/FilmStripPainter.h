#pragma once

#include <juce_graphics/juce_graphics.h>

#include <memory>

namespace Zel::FilmStripPainter {

// Draws the frames of a film strip: one picture of equal frames stacked vertically. All controls that show a
// strip share one painter.
class SharedInterface {
public:
    virtual ~SharedInterface() = default;

    // Stretches the frame to fill the area. A frame past the last one draws nothing.
    virtual void paintFrame(juce::Graphics& g, juce::Rectangle<int> area, unsigned frameIndex) const = 0;
    // A frame that the painter keeps decoded for as long as somebody holds it; null if it keeps none apart.
    virtual std::shared_ptr<juce::Image> getFrameImage(unsigned frameIndex) const = 0;
    virtual int getFrameWidth() const = 0;
    virtual int getFrameHeight() const = 0;
    virtual int getNumFrames() const = 0;
};

}  // namespace Zel::FilmStripPainter
