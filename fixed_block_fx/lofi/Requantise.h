#pragma once

#include <algorithm>
#include <cstdint>

namespace Zel::FixedBlock {

// Sends a sample through a signed 16-bit word of which only the upper bits are kept. It clips at full scale,
// and dropping bits rounds down. NaN gives 0.
inline float requantise(float sample, int32_t bits) {
    const float clipped = sample == sample ? std::min(std::max(sample, -1.0f), 1.0f) : 0.0f;
    return float(int32_t(clipped * 32767.0f) & -(1 << (16 - bits))) / 32767.0f;
}

}  // namespace Zel::FixedBlock
