#include "ui/assets/ImageFiles.h"

#include "ui/assets/FilmStripMemoryPainter.h"
#include "ui/assets/ImageDecoders.h"
#include "ui/assets/NamedFiles.h"

namespace Zel {

juce::Image loadImageAsset(const juce::File& file) {
    constexpr size_t maxFileBytes = 256 << 20;
    return decodeImageAsset(readRegularFile(file, maxFileBytes).value_or(""));
}

juce::Image decodeImageAsset(std::string_view contents) {
    const std::span bytes(reinterpret_cast<const uint8_t*>(contents.data()), contents.size());
    if (contents.starts_with("\x89PNG")) return decodePng(bytes);
    if (contents.starts_with("\xFF\xD8")) return decodeJpeg(bytes);
    if (contents.starts_with("GIF8")) return decodeGif(bytes);
    return {};
}

std::shared_ptr<FilmStripPainter::SharedInterface> loadFilmStripAsset(const juce::File& file, int numFrames) {
    juce::Image image = loadImageAsset(file);
    if (!image.isValid()) return nullptr;
    return std::make_shared<FilmStripMemoryPainter>(std::move(image), numFrames);
}

}  // namespace Zel
