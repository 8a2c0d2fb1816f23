#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>

namespace Zel::H3M {

// Copies audio and replaces NaNs and infinities by silence: they would stay in every feedback loop.
inline void copyFinite(const float* source, float* target, int32_t frames) {
    int32_t highest = 0;
    for (int32_t i = 0; i < frames; ++i) {
        highest = std::max(highest, std::bit_cast<int32_t>(source[i]) & 0x7FFFFFFF);
        target[i] = source[i];
    }
    if (highest >= 0x7F800000) std::fill_n(target, frames, 0.0f);
}

}  // namespace Zel::H3M
