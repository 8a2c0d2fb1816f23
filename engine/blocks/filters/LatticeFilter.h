#pragma once

#include <cstdint>
#include <vector>

namespace Zel::H3M {

// Gives a sound the resonances of a throat or a horn that linear prediction has measured in another. It
// borrows the gain and the reflection coefficients from its owner, who may change them between blocks.
class LatticeFilter {
public:
    // Allocates and clears when the order or the number of channels changes; otherwise safe on the audio
    // thread.
    void setup(const float* newCoefficients, int32_t newOrder, const float* newGain, int32_t newChannels);
    void clear();  // audio

    // In place, on every step-th of the samples. The channels are interleaved, beginning with the second.
    void process(float* samples, int32_t count, int32_t step);  // audio

private:
    template <int32_t width>
    void processChannels(float* samples, int32_t step);

    const float* coefficients = nullptr;
    const float* gain = nullptr;
    int32_t order = 0;
    int32_t channels = 1;
    int32_t channel = 0;        // of the last sample
    std::vector<float> states;  // order + 1 for each channel
};

}  // namespace Zel::H3M
