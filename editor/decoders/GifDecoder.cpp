/*
 * Decodes the first picture of a GIF into an ARGB image. decodeGif takes the shared colours from
 * the header, then walks the blocks, noting the transparent colour, until a picture begins.
 * readGifPicture then reads that picture's own colours, expands its LZW data into palette indices
 * and writes them row by row. One reader passes through all of these functions and its position is
 * their common state, so the reads must keep the order of the file.
 */
#include <array>
#include <vector>

#include "editor/decoders/ImageDecoders.h"
#include "engine/util/ByteReader.h"

namespace Zel {

namespace {

using H3M::ByteReader;
using GifPalette = std::array<juce::Colour, 256>;

void readGifPalette(ByteReader& reader, uint8_t flags, GifPalette& palette) {
    // Without a table nothing is read and the palette stays as it was, so a picture without
    // colours of its own keeps the shared ones.
    if (!(flags & 0x80)) return;
    // The low three bits n stand for 2 << n colours of three bytes: n = 7 gives 768 bytes, or 256
    // colours, which just fills the palette.
    const std::span<const uint8_t> rgb = reader.readBytes(6u << (flags & 7));
    for (size_t i = 0; i < rgb.size() / 3; ++i)
        palette[i] = juce::Colour(rgb[3 * i], rgb[3 * i + 1], rgb[3 * i + 2]);
}

// Joins a chain of blocks, each of which begins with its length.
std::vector<uint8_t> readGifBlocks(ByteReader& reader) {
    std::vector<uint8_t> data;
    for (;;) {
        const std::span<const uint8_t> block = reader.readBytes(reader.read<uint8_t>());
        // A block of length zero ends the chain.
        if (block.empty()) return data;
        data.insert(data.end(), block.begin(), block.end());
    }
}

// LZW decompression, which stops at the first fault. Every string of the table is a stretch of the output.
std::vector<uint8_t> expandLzw(const std::vector<uint8_t>& data, unsigned rootBits, size_t wanted) {
    struct Stretch {
        size_t start = 0, length = 0;
    };
    // With 8 root bits, codes 0 to 255 are single bytes, 256 clears the table, 257 ends the data
    // and 258 is the first string.
    const size_t clearCode = size_t(1) << rootBits, firstString = clearCode + 2;
    std::vector<uint8_t> output;
    std::vector<Stretch> strings;
    Stretch previous;
    for (size_t bit = 0; output.size() < wanted;) {
        // The code to be read may name the string that is only added below, so the width has to
        // cover that number too. With 2 root bits, codes grow from 3 to 4 bits once two strings
        // exist, as 6 + 2 = 8.
        const size_t codeBits = std::min<size_t>(std::bit_width(firstString + strings.size()), 12);
        if (bit + codeBits > 8 * data.size()) break;
        size_t code = 0;
        for (size_t i = 0; i < codeBits; ++i, ++bit) code |= size_t(data[bit / 8] >> bit % 8 & 1) << i;
        // Forgetting the previous stretch keeps the next code from forming a string across the
        // clearing.
        if (code == clearCode) {
            strings.clear();
            previous = {};
            continue;
        }
        // A new string is the previous one plus the byte that this code is about to write, so it
        // must be added before the lookup. If the output is A and code 258 follows, the string {0,
        // 2} copies A and then the A just written, which gives AAA.
        if (previous.length > 0 && firstString + strings.size() < 4096)
            strings.push_back({previous.start, previous.length + 1});
        if (code < clearCode) {
            previous = {output.size(), 1};
            output.push_back(uint8_t(code));
        } else {
            // The end code lies below firstString and stops the loop here, as does a code that has
            // no string yet.
            if (code < firstString || code - firstString >= strings.size()) break;
            const Stretch string = strings[code - firstString];
            previous = {output.size(), string.length};
            for (size_t i = 0; i < string.length; ++i) output.push_back(output[string.start + i]);
        }
    }
    return output;
}

// The rows in the order in which the file holds them.
std::vector<int> gifRowOrder(int height, bool isInterlaced) {
    using Passes = std::vector<std::pair<int, int>>;
    std::vector<int> rows;
    // Interlaced rows come in four passes: a height of 10 gives 0, 8, then 4, then 2, 6, then 1,
    // 3, 5, 7, 9.
    for (const auto& [first, step] : isInterlaced ? Passes{{0, 8}, {4, 8}, {2, 4}, {1, 2}} : Passes{{0, 1}})
        for (int y = first; y < height; y += step) rows.push_back(y);
    return rows;
}

juce::Image readGifPicture(ByteReader& reader, GifPalette palette, int transparentIndex,
                           const PictureMemory& memory) {
    reader.readBytes(4);  // its place on the logical screen
    const uint16_t width = reader.read<uint16_t>(), height = reader.read<uint16_t>();
    const auto flags = reader.read<uint8_t>();
    readGifPalette(reader, flags, palette);
    // This has to follow the picture's own colours, which would overwrite the entry. The palette
    // is a copy, so the caller's stays unchanged.
    if (transparentIndex >= 0) palette[size_t(transparentIndex)] = {};
    const unsigned rootBits = reader.read<uint8_t>();
    // The memory is claimed before the data is expanded, so a size that is refused costs no
    // decompression.
    juce::Image image = memory.makePicture(juce::Image::ARGB, width, height);
    if (!image.isValid() || rootBits < 2 || rootBits > 8) return {};
    const std::vector<uint8_t> indices = expandLzw(readGifBlocks(reader), rootBits, size_t(width) * height);
    // The loop below takes one index for each pixel without a check. Surplus indices, left when
    // the last string runs past the end, are ignored.
    if (indices.size() < size_t(width) * height) return {};

    const juce::Image::BitmapData pixels(image, juce::Image::BitmapData::writeOnly);
    auto index = indices.begin();
    for (const int y : gifRowOrder(height, flags & 0x40))
        for (int x = 0; x < width; ++x) pixels.setPixelColour(x, y, palette[*index++]);
    return image;
}

}  // namespace

juce::Image decodeGif(std::span<const uint8_t> bytes, const PictureMemory& memory) {
    ByteReader reader(bytes, std::endian::little);
    const auto flags = reader.readAt<uint8_t>(10);
    // The header takes 13 bytes, with the colour flags at offset 10, and the shared colours follow
    // it.
    reader.seek(13);
    GifPalette palette;
    readGifPalette(reader, flags, palette);
    int transparentIndex = -1;
    while (!reader.failed()) {
        const auto introducer = reader.read<uint8_t>();
        if (introducer == ',') return readGifPicture(reader, palette, transparentIndex, memory);
        // Any other byte is skipped, and the loop ends when the reader fails.
        if (introducer != '!') continue;
        const bool isGraphicControl = reader.read<uint8_t>() == 0xF9;
        // Every extension is read to its end, even an unused one, to reach the next block.
        const std::vector<uint8_t> extension = readGifBlocks(reader);
        if (isGraphicControl && extension.size() >= 4 && extension[0] & 1) transparentIndex = extension[3];
    }
    return {};
}

}  // namespace Zel
