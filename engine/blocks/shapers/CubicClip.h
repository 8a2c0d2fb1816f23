#pragma once

#include <algorithm>

namespace Zel::H3M {

// Soft-clips a signal to the range from -1.33 to 1.33, which it reaches at 2.
constexpr float clipCubic(float x) {
    x = std::clamp(x, -2.0f, 2.0f);
    return x - 0.083333f * x * x * x;
}

}  // namespace Zel::H3M
