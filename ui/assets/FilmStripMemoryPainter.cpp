/*
 * Divides a strip into frames of equal height at construction, and draws one by clipping its
 * rectangle out of the whole picture.
 */
#include "ui/assets/FilmStripMemoryPainter.h"

#include <algorithm>
#include <stdexcept>

namespace Zel {

// Rows left over by the integer division belong to no frame: 100 rows with 3 frames give 33 each,
// and the last row is never drawn.
FilmStripMemoryPainter::FilmStripMemoryPainter(juce::Image strip, int frameCount)
    : image(std::move(strip)),
      numFrames(std::max(frameCount, 0)),
      frameHeight(image.getHeight() / std::max(frameCount, 1)) {
    if (!image.isValid()) throw std::runtime_error("filmStrip invalid in FilmStripMemoryPainter");
}

void FilmStripMemoryPainter::paintFrame(juce::Graphics& g, juce::Rectangle<int> area,
                                        unsigned frameIndex) const {
    // With no frames every index stops here.
    if (frameIndex >= unsigned(numFrames)) return;
    const juce::Rectangle frame(0, int(frameIndex) * frameHeight, image.getWidth(), frameHeight);
    g.drawImage(image.getClippedImage(frame), area.toFloat(), juce::RectanglePlacement::stretchToFit);
}

}  // namespace Zel
