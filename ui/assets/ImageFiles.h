#pragma once

#include "editor/decoders/PictureMemory.h"
#include "ui/assets/FilmStripPainter.h"

namespace Zel {

// Decodes a PNG, JPEG or GIF file, on any thread. The image is null if the file is missing or damaged, or if
// the picture doesn't fit into the memory.
juce::Image loadImageAsset(const juce::File& file, const PictureMemory& memory = PictureMemory());

// The same as a film strip; null if the image is.
std::shared_ptr<FilmStripPainter::SharedInterface> loadFilmStripAsset(
    const juce::File& file, int numFrames, const PictureMemory& memory = PictureMemory());

}  // namespace Zel
