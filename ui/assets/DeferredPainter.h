#pragma once

#include "ui/assets/AssetsCache.h"

namespace Zel {

// A film strip that may still be decoding. All but getNumFrames wait for it. One that didn't load has the
// size 0 and draws nothing.
class DeferredPainter final : public FilmStripPainter::SharedInterface {
public:
    DeferredPainter(std::shared_ptr<FutureFilmStrip> future, int numFrames)
        : future(std::move(future)), numFrames(numFrames) {}

    void paintFrame(juce::Graphics& g, juce::Rectangle<int> area, unsigned frameIndex) const override {
        if (loaded()) loaded()->paintFrame(g, area, frameIndex);
    }
    std::shared_ptr<juce::Image> getFrameImage(unsigned frameIndex) const override {
        return loaded() ? loaded()->getFrameImage(frameIndex) : nullptr;
    }
    int getFrameWidth() const override { return loaded() ? loaded()->getFrameWidth() : 0; }
    int getFrameHeight() const override { return loaded() ? loaded()->getFrameHeight() : 0; }
    int getNumFrames() const override { return numFrames; }

private:
    const SharedInterface* loaded() const { return future->get().get(); }

    const std::shared_ptr<FutureFilmStrip> future;
    const int numFrames;
};

}  // namespace Zel
