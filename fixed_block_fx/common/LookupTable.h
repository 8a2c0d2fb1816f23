#pragma once

#include <algorithm>
#include <array>

#include "fixed_block_fx/common/Numeric.h"

namespace Zel::FixedBlock {

// A function of a position from 0 to 1, tabulated in 1024 steps. A position outside that range is clamped,
// and NaN counts as 0. Tables have [[gnu::init_priority(101)]], as all constants that are computed when the
// program starts: an effect may already play in a static initialiser of the caller.
class LookupTable {
public:
    explicit LookupTable(double (*function)(double position)) {
        for (int i = 0; i < steps + 2; ++i) entries[i] = float(function(std::min(i, steps) / double(steps)));
    }

    float interpolate(float position) const {
        const float scaled = scale(position);
        const int i = int(scaled);
        const float fraction = scaled - float(i);
        return (1.0f - fraction) * entries[i] + fraction * entries[i + 1];
    }

    float entryBelow(float position) const { return entries[int(scale(position))]; }

private:
    static constexpr int steps = 1024;
    static float scale(float position) { return clampOrLowest(position, 0.0f, 1.0f) * steps; }

    std::array<float, steps + 2> entries;  // the last one repeats, for the interpolation at position 1
};

}  // namespace Zel::FixedBlock
