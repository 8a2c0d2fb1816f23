#pragma once

#include <cmath>
#include <span>

namespace Zel::FixedBlock {

// Linear from -0.65 to 0.75, with quadratic knees up to a ceiling of about 0.95 on both sides. It flushes
// tiny values to 0, and lets NaN pass.
inline float asymmetricSoftClip(float x) {
    // Selections instead of branches let the compiler vectorise a loop over this.
    const float upperKnee = -1.249875f * (x * x) + 2.8748124f * x - 0.70305467f;
    const float lowerKnee = 0.83325005f * (x * x) + 2.083225f * x + 0.35204816f;
    float y = std::abs(x) < 1e-16f ? 0.0f : x;
    y = x > 0.75f ? upperKnee : y;
    y = x < -0.65f ? lowerKnee : y;
    y = x > 1.15f ? 0.95f + 0.0001f * x : y;
    return x < -1.25f ? -0.95f + 0.0001f * x : y;
}

void asymmetricSoftClip(std::span<float> samples);

}  // namespace Zel::FixedBlock
