#include "ui/assets/ImageFiles.h"

#include "engine/util/ByteReader.h"
#include "ui/assets/FilmStripMemoryPainter.h"
#include "ui/assets/NamedFiles.h"

namespace Zel {

namespace {

using H3M::ByteReader;

constexpr uint64_t maxPixels = 64'000'000;
constexpr size_t maxImageFileBytes = 256 << 20;

// Each of these returns the number of pixels that the decoder would allocate, or 0 for a damaged header.

uint64_t pixelsOfPng(ByteReader reader) {
    reader.seek(12);
    if (reader.readCode() != 0x49484452) return 0;  // "IHDR"
    const uint64_t width = reader.read<uint32_t>();
    return width * reader.read<uint32_t>();
}

uint64_t pixelsOfJpeg(ByteReader reader) {
    while (!reader.failed()) {
        if (reader.read<uint8_t>() != 0xFF) continue;
        uint8_t marker = 0xFF;
        while (marker == 0xFF) marker = reader.read<uint8_t>();
        const bool hasNoSegment = marker <= 0x01 || (marker >= 0xD0 && marker <= 0xD9);
        if (hasNoSegment) continue;
        const size_t start = reader.getPosition();
        const bool startsFrame =
            (marker & 0xF0) == 0xC0 && marker != 0xC4 && marker != 0xC8 && marker != 0xCC;
        if (startsFrame) {
            const uint64_t height = reader.readAt<uint16_t>(start + 3);
            return height * reader.read<uint16_t>();
        }
        reader.seek(start + std::max<size_t>(reader.read<uint16_t>(), 2));
    }
    return 0;
}

// The size of the first picture counts, not that of the logical screen.
uint64_t pixelsOfGif(ByteReader reader) {
    const auto skipBlock = [&] { return !reader.readBytes(reader.read<uint8_t>()).empty(); };
    const auto flags = reader.readAt<uint8_t>(10);
    const size_t paletteBytes = flags & 0x80 ? 6u << (flags & 7) : 0;
    reader.seek(13 + paletteBytes);
    while (!reader.failed()) {
        const auto introducer = reader.read<uint8_t>();
        if (introducer == ',') {
            const uint64_t width = reader.readAt<uint16_t>(reader.getPosition() + 4);
            return width * reader.read<uint16_t>();
        }
        if (introducer != '!') continue;
        const bool isGraphicControl = reader.read<uint8_t>() == 0xF9;
        if (isGraphicControl) skipBlock();
        while (skipBlock()) continue;
    }
    return 0;
}

uint64_t pixelsOf(const std::string& file) {
    const std::span bytes(reinterpret_cast<const uint8_t*>(file.data()), file.size());
    if (file.starts_with("\x89PNG")) return pixelsOfPng({bytes, std::endian::big});
    if (file.starts_with("\xFF\xD8")) return pixelsOfJpeg({bytes, std::endian::big});
    if (file.starts_with("GIF")) return pixelsOfGif({bytes, std::endian::little});
    return 0;
}

}  // namespace

juce::Image loadImageAsset(const juce::File& file) {
    const std::optional<std::string> bytes = readRegularFile(file, maxImageFileBytes);
    const uint64_t pixels = bytes ? pixelsOf(*bytes) : 0;
    if (pixels == 0 || pixels > maxPixels) return {};
    return juce::ImageFileFormat::loadFrom(bytes->data(), bytes->size());
}

std::shared_ptr<FilmStripPainter::SharedInterface> loadFilmStripAsset(const juce::File& file, int numFrames) {
    juce::Image image = loadImageAsset(file);
    if (!image.isValid()) return nullptr;
    return std::make_shared<FilmStripMemoryPainter>(std::move(image), numFrames);
}

}  // namespace Zel
