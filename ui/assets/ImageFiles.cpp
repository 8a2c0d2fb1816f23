/*
 * Reads a file whole, decodes it from memory and, for a strip, wraps the image in a painter that
 * knows its frames.
 */
#include "ui/assets/ImageFiles.h"

#include "editor/decoders/ImageDecoders.h"
#include "engine/util/WholeFile.h"
#include "plugin/facade/OutsideText.h"
#include "ui/assets/FilmStripMemoryPainter.h"

namespace Zel {

juce::Image loadImageAsset(const juce::File& file, const PictureMemory& memory) {
    // This is 268,435,456 bytes, the limit handed to the reader.
    constexpr size_t maxFileBytes = 256 << 20;
    return decodeImage(H3M::readWholeFile(pathOf(file), maxFileBytes).value_or(""), memory);
}

std::shared_ptr<FilmStripPainter::SharedInterface> loadFilmStripAsset(const juce::File& file, int numFrames,
                                                                      const PictureMemory& memory) {
    juce::Image image = loadImageAsset(file, memory);
    // The painter's constructor throws for a null image, so a failed load has to leave here as a
    // null pointer.
    if (!image.isValid()) return nullptr;
    return std::make_shared<FilmStripMemoryPainter>(std::move(image), numFrames);
}

}  // namespace Zel
