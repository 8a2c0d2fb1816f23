#pragma once

#include <bit>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/content/H3File.h"

namespace Zel::H3M {

// Walks the chunks of an audio file: RIFF and RF64, FORM (AIFF and AIFC), Core Audio Format and Wave64.
class ChunkParser {
public:
    virtual ~ChunkParser() = default;

    // Files shorter than maxMegabytes are read whole first. False for a file that isn't one of these, without
    // a message, or one that is damaged or that a chunk's handler rejected.
    bool parse(H3File& file, int32_t maxMegabytes = 5);
    const std::string& getMessage() const { return message; }

protected:
    // Called for each chunk in the order of the file, with position at its data. container: 'WAVE', 'AIFF',
    // 'AIFC', 'caff', 'wave' for Wave64, or the type of the 'LIST' that holds the chunk. False ends the
    // parse. Here it descends into lists and accepts everything else.
    virtual bool handleChunk(uint32_t container, uint32_t id, int32_t size);

    // Consumes the next bytes and returns them, valid until the next call, or none when the file ends before.
    std::span<const uint8_t> readBlock(int64_t size);
    bool refuse(std::string why) {
        message = std::move(why);
        return false;
    }

    std::string message;
    std::endian order = std::endian::little;  // of the file's numbers
    int64_t position = 0;                     // of the next byte to read
    int64_t length = 0;                       // of the file

private:
    // The header of a chunk and what the size of its data is rounded up to.
    struct Layout {
        int32_t headerSize = 8;
        int32_t padding = 2;
    };

    uint32_t readContainer(int64_t& remaining);
    bool walkChunks(uint32_t container, int64_t remaining);

    H3File* file = nullptr;            // null once the whole file is in memory
    std::unique_ptr<uint8_t[]> whole;  // the file, when it is short
    std::vector<uint8_t> block;        // the last one read, when it is long
    Layout layout;
    int32_t depth = 0;  // of lists within lists
};

}  // namespace Zel::H3M
