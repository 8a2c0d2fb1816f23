#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace Zel::H3M {

// One period of a sine, inverted and bent a little: 10001 values of 3.047619 (r - 1.5 r^3 + 0.5 r^5), r going
// from -1 to 1. Its last value equals its first.
extern const std::array<float, 10001> polySineTable;

// Reads the table at a phase in cycles.
inline float analogSineLookup(float phase) {  // phase 0 or more
    const float x = phase * 10000.0f;
    const auto index = int64_t(x);
    const float fraction = x - float(index);
    const auto at = size_t(index % 10000);
    return (1.0f - fraction) * polySineTable[at] + fraction * polySineTable[at + 1];
}
inline float lookupSine(float phase) {  // phase -10 or more
    return analogSineLookup(phase + 10.0f);
}
inline float polySineAt(float phase) {  // 0 to below 1
    const float x = phase * 10000.0f;
    const auto at = size_t(int32_t(x));
    return polySineTable[at] + (polySineTable[at + 1] - polySineTable[at]) * (x - float(int32_t(x)));
}

// One period of a true sine in 1024 steps, and its first value again.
extern const std::array<float, 1025> sineTable;

inline float sineAt(float phase) {  // in cycles, 0 or more
    const float x = (phase - float(int32_t(phase))) * 1024.0f;
    const auto at = size_t(int32_t(x));
    return sineTable[at] + (sineTable[at + 1] - sineTable[at]) * (x - float(int32_t(x)));
}
inline float sineAt(uint32_t phase) {  // 2^32 to a cycle
    const size_t at = phase >> 22;
    return sineTable[at] + (sineTable[at + 1] - sineTable[at]) * (float(phase << 10) * 0x1p-32f);
}

// Frequency ratios of semitones, whole ones from -128 and 256ths.
extern const std::array<float, 256> semitoneTable;
extern const std::array<float, 256> fineSemitoneTable;

inline float semitoneRatio(float semitones) {  // -128 to below 128, to the 256th below
    const auto steps = size_t(int32_t((semitones + 128.0f) * 256.0f));
    return semitoneTable[steps >> 8] * fineSemitoneTable[steps & 255];
}

}  // namespace Zel::H3M
