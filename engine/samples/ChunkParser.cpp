#include "engine/samples/ChunkParser.h"

#include "engine/core/Codes.h"
#include "engine/util/ByteReader.h"

namespace Zel::H3M {

namespace {
constexpr int32_t deepestList = 32;
constexpr auto corrupt = "File is corrupt";
}  // namespace

bool ChunkParser::parse(H3File& source, int32_t maxMegabytes) {
    message.clear();
    position = 0;
    depth = 0;
    length = source.size();
    if (length < 1) return refuse("Invalid file length");
    file = &source;
    if (length < int64_t(maxMegabytes) << 20) {
        int32_t size = 0;
        whole = readFileBytes(source, size, 0);
        file = nullptr;
        if (!whole) return false;
    }
    int64_t remaining = 0;
    const uint32_t container = readContainer(remaining);
    const bool parsed = container != 0 && remaining > 0 && walkChunks(container, remaining);
    file = nullptr;
    whole.reset();
    block = {};
    return parsed;
}

// Reads up to the first chunk and returns the kind of file, or 0. remaining: bytes of chunks that follow.
uint32_t ChunkParser::readContainer(int64_t& remaining) {
    const uint32_t id = ByteReader(readBlock(4), std::endian::big).readCode();
    order = id == code("FORM") || id == code("caff") ? std::endian::big : std::endian::little;
    layout = {};
    uint32_t container = id;
    if (id == code("RIFF") || id == code("RF64") || id == code("FORM")) {
        ByteReader header(readBlock(8), order);
        remaining = int64_t(header.read<int32_t>()) - 4;
        container = header.readCode();
        if (container != code("WAVE") && container != code("AIFF") && container != code("AIFC")) return 0;
    } else if (id == code("caff")) {
        readBlock(4);
        remaining = length - 8;
        layout = {12, 1};
    } else if (id == code("riff")) {
        ByteReader header(readBlock(36), order);
        remaining = int64_t(header.readAt<int32_t>(12)) - 40;
        header.seek(20);
        container = header.readCode();
        if (container != code("wave")) return 0;
        layout = {24, 8};
    } else {
        return 0;
    }
    // Some programs leave the form type out of the container's size.
    const int64_t present = length - position;
    if (remaining > 0 && (remaining == present - 4 || remaining > present)) remaining = present;
    return container;
}

bool ChunkParser::walkChunks(uint32_t container, int64_t remaining) {
    while (remaining > 8) {
        const auto bytes =
            remaining < layout.headerSize ? std::span<const uint8_t>() : readBlock(layout.headerSize);
        if (bytes.empty()) return refuse(corrupt);
        remaining -= layout.headerSize;
        ByteReader header(bytes, order);
        const uint32_t id = header.readCode();
        int64_t size = 0;
        if (layout.headerSize == 8)
            size = header.read<int32_t>();
        else if (layout.headerSize == 12)
            size = int32_t(header.readAt<uint64_t>(4));
        else
            size = int64_t(int32_t(header.readAt<uint64_t>(16))) - 24;
        if (size < 0 || size > remaining) return refuse(corrupt);

        const int64_t start = position;
        if (!handleChunk(container, id, int32_t(size))) return false;
        const int64_t padded = (size + layout.padding - 1) / layout.padding * layout.padding;
        position = start + padded;
        remaining -= padded;
    }
    return true;
}

bool ChunkParser::handleChunk(uint32_t, uint32_t id, int32_t size) {
    if (id != code("LIST") || layout.headerSize != 8) return true;
    if (size < 4) return true;
    const uint32_t type = ByteReader(readBlock(4), order).readCode();
    if (++depth > deepestList) return refuse(corrupt);
    const bool parsed = walkChunks(type, size - 4);
    --depth;
    return parsed;
}

std::span<const uint8_t> ChunkParser::readBlock(int64_t size) {
    if (size < 0 || size > length - position) return {};
    const int64_t start = position;
    position += size;
    if (whole) return {whole.get() + start, size_t(size)};
    if (!file || (file->position() != start && !file->seek(int32_t(start)))) return {};
    if (int64_t(block.size()) < size) block.resize(size_t(size));
    if (file->read(block.data(), int32_t(size)) != size) return {};
    return {block.data(), size_t(size)};
}

}  // namespace Zel::H3M
