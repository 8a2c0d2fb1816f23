#pragma once

#include <array>
#include <cmath>

namespace Zel::H3M {

// Controller values that move a tenth of the way to their targets with each block, and arrive together.
template <size_t count>
struct BlockFollowers {
    void step() {
        float distance = 0.0f;
        for (size_t i = 0; i < count; ++i) {
            distance += std::abs(targets[i] - values[i]);
            values[i] += 0.1f * (targets[i] - values[i]);
        }
        if (distance <= 0.01f) snap();
    }
    void snap() { values = targets; }

    std::array<float, count> targets{};
    std::array<float, count> values{};
};

}  // namespace Zel::H3M
