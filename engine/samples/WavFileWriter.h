#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/content/H3File.h"

namespace Zel::H3M {

// Writes a WAV file: one block of sound, then its tempo if it has one. Message thread.
class WavFileWriter {
public:
    WavFileWriter(const std::string& path, int32_t sampleRate, int32_t bits, int32_t channels);
    ~WavFileWriter();  // completes the file
    WavFileWriter(const WavFileWriter&) = delete;
    WavFileWriter& operator=(const WavFileWriter&) = delete;

    // Both return false when the file didn't open, the disk is full or the sound is longer than a WAV file
    // can be.
    bool writeData(const void* frames, int64_t bytes);     // 16-bit integers or 32-bit floats
    bool writeData24(const float* values, int64_t count);  // interleaved; written as 24-bit integers
    bool writeAcidChunk(float tempo);                      // beats per minute

private:
    bool write(const void* bytes, int64_t count);
    bool writeDataHeader(int64_t bytes);

    std::unique_ptr<H3File> file;
};

}  // namespace Zel::H3M
