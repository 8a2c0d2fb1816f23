#pragma once

#include <algorithm>
#include <cstdint>

namespace Zel::H3M::OBSynth {

// Halves the sample rate of one channel with an 11-tap linear-phase half-band filter.
class HalfbandDecimator {
public:
    HalfbandDecimator() = default;
    // As if this value had been going on for long.
    explicit HalfbandDecimator(float value) {
        std::fill_n(even, 6, value);
        std::fill_n(odd, 4, value);
    }

    // In place: 2 x count samples become count.
    void process(float* samples, int32_t count) {
        for (int32_t i = 0; i < count; ++i) {
            std::copy_backward(even, even + 5, even + 6);
            std::copy_backward(odd, odd + 3, odd + 4);
            even[0] = samples[2 * i];
            odd[0] = samples[2 * i + 1];
            samples[i] = 0.01300578f * (even[0] + even[5]) - 0.06358381f * (even[1] + even[4]) +
                         0.30057803f * (even[2] + even[3]) + 0.5f * odd[3];
        }
    }

private:
    float even[6] = {};  // the newest first
    float odd[4] = {};
};

}  // namespace Zel::H3M::OBSynth
