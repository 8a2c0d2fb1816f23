#include "ui/assets/ImageFiles.h"

#include "editor/decoders/ImageDecoders.h"
#include "ui/assets/FilmStripMemoryPainter.h"
#include "ui/assets/NamedFiles.h"

namespace Zel {

juce::Image loadImageAsset(const juce::File& file) {
    constexpr size_t maxFileBytes = 256 << 20;
    return decodeImage(readRegularFile(file, maxFileBytes).value_or(""));
}

std::shared_ptr<FilmStripPainter::SharedInterface> loadFilmStripAsset(const juce::File& file, int numFrames) {
    juce::Image image = loadImageAsset(file);
    if (!image.isValid()) return nullptr;
    return std::make_shared<FilmStripMemoryPainter>(std::move(image), numFrames);
}

}  // namespace Zel
