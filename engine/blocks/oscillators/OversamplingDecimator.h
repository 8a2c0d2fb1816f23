#pragma once

#include <cstdint>

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

// Decimates by two or four, with a low-pass against aliasing.
class OversamplingDecimator {
public:
    void prepare(float sampleRate, int32_t factor);  // of the output; clears it

    // The wave in each quarter of the sample, oldest first.
    float process(Float4 samples) {
        if (taps == 0) return samples[0];
        newest = (newest + 1) & (mostTaps - 1);
        history[newest] = samples;
        Float4 sum{};
        for (int32_t tap = 0; tap < taps; ++tap) {
            sum += coefficients[tap] * history[(newest - tap) & (mostTaps - 1)];
        }
        return (sum[0] + sum[1]) + (sum[2] + sum[3]);
    }

private:
    static constexpr int32_t mostTaps = 8;

    const Float4* coefficients = nullptr;  // a SIMD lane for each quarter of a tap
    int32_t taps = 0;
    int32_t newest = 0;
    Float4 history[mostTaps] = {};
};

}  // namespace Zel::H3M
