#include "engine/blocks/filters/LatticeFilter.h"

#include <algorithm>

namespace Zel::H3M {

void LatticeFilter::setup(const float* newCoefficients, int32_t newOrder, const float* newGain,
                          int32_t newChannels) {
    coefficients = newCoefficients;
    gain = newGain;
    if (newOrder != order || newChannels != channels || states.empty()) {
        order = newOrder;
        channels = newChannels;
        channel = 0;
        states.assign(size_t(channels) * size_t(order + 1), 0.0f);
    }
}

void LatticeFilter::clear() {
    std::fill(states.begin(), states.end(), 0.0f);
}

void LatticeFilter::process(float* samples, int32_t count, int32_t step) {
    const float level = *gain;
    for (int32_t i = 0; i < count; ++i, samples += step) {
        if (++channel >= channels) channel = 0;
        float* backward = states.data() + channel * (order + 1);
        float forward = level * *samples;
        for (int32_t k = order - 1; k >= 0; --k) {
            forward -= coefficients[k] * backward[k];
            backward[k + 1] = coefficients[k] * forward + backward[k];
        }
        backward[0] = forward;
        *samples = forward;
    }
}

}  // namespace Zel::H3M
