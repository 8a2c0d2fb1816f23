#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>

namespace Zel::H3M {

// A SIMD vector of four floats: one each for a voice, an oscillator or a channel. Lanes are read and written
// as lanes[i].
using Float4 = float __attribute__((vector_size(16)));

constexpr Float4 broadcast(float x) {
    return Float4{x, x, x, x};
}

inline float sumOfLanes(Float4 lanes) {
    return (lanes[0] + lanes[1]) + (lanes[2] + lanes[3]);
}
inline Float4 atMost(Float4 lanes, float limit) {
    return lanes < broadcast(limit) ? lanes : broadcast(limit);
}
inline Float4 atLeast(Float4 lanes, float limit) {
    return lanes > broadcast(limit) ? lanes : broadcast(limit);
}
inline Float4 clampLanes(Float4 lanes, float low, float high) {
    return atMost(atLeast(lanes, low), high);
}

inline Float4 absolute(Float4 lanes) {
    using Int4 = int32_t __attribute__((vector_size(16)));
    return Float4(Int4(lanes) & 0x7FFFFFFF);
}

// The same for single values, so that a template can process one channel or four.
inline float clampLanes(float x, float low, float high) {
    return std::clamp(x, low, high);
}
inline float absolute(float x) {
    return std::abs(x);
}

// Four consecutive values; the address needn't be aligned.
inline Float4 loadFloat4(const float* source) {
    Float4 lanes;
    std::memcpy(&lanes, source, sizeof lanes);
    return lanes;
}
inline void storeFloat4(float* target, Float4 lanes) {
    std::memcpy(target, &lanes, sizeof lanes);
}

}  // namespace Zel::H3M
