#pragma once

#include "ui/assets/FilmStripPainter.h"

namespace Zel {

// A film strip with frames of 40 by 30 pixels that notes what it is asked to draw.
struct RecordingFilmStrip final : FilmStripPainter::SharedInterface {
    explicit RecordingFilmStrip(int numFrames) : numFrames(numFrames) {}

    void paintFrame(juce::Graphics&, juce::Rectangle<int> area, unsigned frameIndex) const override {
        paintedFrame = int(frameIndex);
        paintedArea = area;
    }
    std::shared_ptr<juce::Image> getFrameImage(unsigned) const override { return frameImage; }
    int getFrameWidth() const override { return 40; }
    int getFrameHeight() const override { return 30; }
    int getNumFrames() const override { return numFrames; }

    int takePaintedFrame() { return std::exchange(paintedFrame, -1); }  // -1 if none was drawn
    bool isFrameHeld() const { return frameImage.use_count() > 1; }

    const int numFrames;
    const std::shared_ptr<juce::Image> frameImage = std::make_shared<juce::Image>();
    mutable int paintedFrame = -1;
    mutable juce::Rectangle<int> paintedArea;
};

}  // namespace Zel
