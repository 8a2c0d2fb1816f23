#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace Zel::H3M {

// One period of a sine, inverted and bent a little: 10001 values of 3.047619 (r - 1.5 r^3 + 0.5 r^5) with r from -1 to
// 1. Its last value equals its first.
extern const std::array<float, 10001> polySineTable;

// Reads the table at a phase in cycles.
inline float analogSineLookup(float phase) {  // phase 0 or more
    const float x = phase * 10000.0f;
    const auto index = int64_t(x);
    const float fraction = x - float(index);
    const auto at = size_t(index % 10000);
    return (1.0f - fraction) * polySineTable[at] + fraction * polySineTable[at + 1];
}
inline float lookupSine(float phase) { return analogSineLookup(phase + 10.0f); }  // phase -10 or more

}  // namespace Zel::H3M
