/*
 * Writes a WAV file front to back: the RIFF and format header on construction, then the data
 * chunk, then an optional tempo chunk. Everything but the closing size goes through write, which
 * fails while file is null, so a failed open or header makes the later calls return false. The
 * RIFF size is known only at the end, so the destructor puts it over the "____" placeholder.
 */
#include "engine/samples/WavFileWriter.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "engine/samples/Pcm.h"

namespace Zel::H3M {

namespace {

static_assert(std::endian::native == std::endian::little, "frames are written as they lie in memory");

// Collects the fields of a chunk, numbers in little-endian order.
class Fields {
public:
    Fields& text(std::string_view characters) {
        std::memcpy(bytes + length, characters.data(), characters.size());
        length += int32_t(characters.size());
        return *this;
    }
    // The argument's type decides how many bytes are added, hence the casts at the calls: a plain
    // int32_t would take 4 bytes where the format wants 2.
    template <class Number>
    Fields& add(Number number) {
        std::memcpy(bytes + length, &number, sizeof(number));
        length += int32_t(sizeof(number));
        return *this;
    }

    // Must hold the longest run of fields built here, the 36-byte file header.
    uint8_t bytes[40];
    int32_t length = 0;
};

// Stays 255 bytes below the largest int32_t, which leaves room for the headers and the tempo chunk
// in the RIFF size.
constexpr int64_t largestData = 0x7FFFFF00;  // bytes; the limit of readers with 32-bit sizes

}  // namespace

WavFileWriter::WavFileWriter(const std::string& path, int32_t sampleRate, int32_t bits, int32_t channels)
    : file(h3OpenFile(path, true)) {
    const int32_t frameBytes = bits * channels / 8;
    Fields header;
    header.text("RIFF____WAVEfmt ").add(int32_t(16)).add(int16_t(bits == 32 ? 3 : 1)).add(int16_t(channels));
    header.add(sampleRate).add(sampleRate * frameBytes).add(int16_t(frameBytes)).add(int16_t(bits));
    if (!write(header.bytes, header.length)) file.reset();
}

WavFileWriter::~WavFileWriter() {
    if (!file) return;
    // The RIFF size doesn't count the tag and the size field itself, 8 bytes together.
    const int32_t size = file->position() - 8;
    if (file->seek(4)) file->write(&size, sizeof(size));
}

bool WavFileWriter::write(const void* bytes, int64_t count) {
    return file && file->write(bytes, int32_t(count));
}

bool WavFileWriter::writeDataHeader(int64_t bytes) {
    Fields header;
    header.text("data").add(int32_t(bytes));
    return bytes >= 0 && bytes <= largestData && write(header.bytes, header.length);
}

bool WavFileWriter::writeData(const void* frames, int64_t bytes) {
    return writeDataHeader(bytes) && write(frames, bytes);
}

bool WavFileWriter::writeData24(const float* values, int64_t count) {
    if (!writeDataHeader(count * 3)) return false;
    constexpr int32_t blockValues = 8192;
    const auto block = std::make_unique<uint8_t[]>(blockValues * 3);
    float dither = 0.0f;
    for (int64_t done = 0; done < count; done += blockValues) {
        const auto values24 = int32_t(std::min<int64_t>(count - done, blockValues));
        // The returned dither feeds the next call, so it carries on across blocks.
        dither = floatToPcm24(block.get(), values + done, values24, dither);
        if (!write(block.get(), values24 * 3)) return false;
    }
    // The data header leaves the padding out: 5 values are announced as 15 bytes and take 16.
    return count % 2 == 0 || write("", 1);  // chunks are padded to an even number of bytes
}

bool WavFileWriter::writeAcidChunk(float tempo) {
    constexpr int32_t hasTempo = 4, isLoop = 1;
    Fields chunk;
    chunk.text("acid").add(int32_t(24)).add(hasTempo | isLoop).add(int32_t(0)).add(0.0f);
    chunk.add(int32_t(0)).add(int16_t(4)).add(int16_t(4)).add(tempo);  // beats unknown, 4/4
    return write(chunk.bytes, chunk.length);
}

}  // namespace Zel::H3M
