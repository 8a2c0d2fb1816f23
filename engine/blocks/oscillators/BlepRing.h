#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

inline constexpr int blepTaps = 16;
using BlepRow = std::array<float, blepTaps>;

// A band-limited impulse, 16 samples long: row p holds its samples when it lies p/64 of a sample earlier.
// Each row sums to 0.97512. The last one has no weight of its own.
extern const std::array<BlepRow, 66> blepImpulseTable;

// Makes band-limited steps (BLEP) in a waveform, where a plain jump would alias. Steps are written as
// increments over the next 16 samples; the owner sums what it reads into its output, with eight samples of
// latency.
class BlepRing {
public:
    void clear() { *this = BlepRing(); }

    // offset: how long ago the step was, 0..1 samples; other values are clamped.
    void addStep(float offset, float height) {
        place(offset, height, [](Float4) {});
    }
    // The same, but a step too small to be heard is left out.
    void addClampedStep(float offset, float height) {
        if (height > 0.001f || height < -0.001f) addStep(offset, height);
    }
    // Returns how much of the height was added: about 0.975 of it.
    float addStepSum(float offset, float height) {
        Float4 sum{};
        place(offset, height, [&sum](Float4 added) { sum += added; });
        return (sum[0] + sum[1]) + (sum[2] + sum[3]);
    }
    // Adds a plain change where the middle of a step of this moment would lie.
    void addChange(float difference) { slots[position + blepTaps / 2] += difference; }

    float read() {
        const float increment = slots[position];
        if (++position == blepTaps) {
            std::copy_n(slots + blepTaps, blepTaps, slots);
            std::fill_n(slots + blepTaps, blepTaps, 0.0f);
            position = 0;
        }
        return increment;
    }

private:
    template <class Seen>
    void place(float offset, float height, Seen&& seen) {
        const float at = offset > 0.0f ? 64.0f * std::min(offset, 1.0f) : 0.0f;  // NaN becomes 0
        const auto row = int32_t(at);
        const float fraction = at - float(row);
        const float* low = blepImpulseTable[size_t(row)].data();
        const float* high = blepImpulseTable[size_t(row) + 1].data();
        float* target = slots + position;
        for (int tap = 0; tap < blepTaps; tap += 4) {
            const Float4 from = loadFloat4(low + tap);
            const Float4 added = height * (from + (loadFloat4(high + tap) - from) * fraction);
            storeFloat4(target + tap, loadFloat4(target + tap) + added);
            seen(added);
        }
    }

    int32_t position = 0;            // of the next sample, 0..15
    float slots[2 * blepTaps] = {};  // twice the length, so that a step never wraps
};

}  // namespace Zel::H3M
