#pragma once

#include <juce_graphics/juce_graphics.h>

#include "ui/assets/FilmStripPainter.h"

namespace Zel {

// Decodes a PNG, JPEG or GIF file, on any thread. The image is null if the file is missing or damaged, or if
// its header claims more than 64 million pixels.
juce::Image loadImageAsset(const juce::File& file);

// The same as a film strip; null if the image is.
std::shared_ptr<FilmStripPainter::SharedInterface> loadFilmStripAsset(const juce::File& file, int numFrames);

}  // namespace Zel
