#pragma once

#include <cstdint>
#include <optional>
#include <span>

namespace Zel::H3M {

// A view of a bank file: for each pitch class, one loop whose frames hold its eight wheels, lowest octave
// first, as 16-bit values. The file is little-endian:
//
//     bytes 4 to 7      float: natural logarithm of the playback speed at 44.1 kHz
//     bytes 16 to 63    12 int32: where each loop starts, in 16-bit units from the start of the file
//     bytes 64 to 111   12 int32: its length in the same unit
struct TonewheelBank {
    static constexpr int32_t groupCount = 12;
    static constexpr int32_t wheelsPerGroup = 8;
    static constexpr int32_t frameBytes = 2 * wheelsPerGroup;
    static constexpr int32_t lowestNote = 24;  // of wheel 0 in group 0
    static constexpr size_t speedAt = 4, startsAt = 16, lengthsAt = 64, headerBytes = 112;

    struct Loop {
        const uint8_t* bytes = nullptr;
        int32_t frames = 0;
    };

    // Empty unless every loop lies inside the bytes and the speed is within two octaves. Doesn't allocate.
    static std::optional<TonewheelBank> read(std::span<const uint8_t> bytes);

    float framesPerSecond = 44100.0f;
    Loop loops[groupCount];
};

}  // namespace Zel::H3M
