#pragma once

#include "ui/assets/FilmStripPainter.h"

namespace Zel {

// A film strip that is held in memory as a whole.
class FilmStripMemoryPainter final : public FilmStripPainter::SharedInterface {
public:
    // Throws std::runtime_error for a null image. A negative count means no frames.
    FilmStripMemoryPainter(juce::Image strip, int frameCount);

    void paintFrame(juce::Graphics& g, juce::Rectangle<int> area, unsigned frameIndex) const override;
    std::shared_ptr<juce::Image> getFrameImage(unsigned) const override { return nullptr; }
    int getFrameWidth() const override { return image.getWidth(); }
    int getFrameHeight() const override { return frameHeight; }
    int getNumFrames() const override { return numFrames; }

private:
    const juce::Image image;
    const int numFrames;
    const int frameHeight;
};

}  // namespace Zel
