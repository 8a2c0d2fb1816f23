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
    constexpr int32_t sideBySide = 3;  // no dependency between the channels
    if (channels >= sideBySide)
        for (; count >= sideBySide; count -= sideBySide, samples += sideBySide * step)
            processChannels<sideBySide>(samples, step);
    for (; count > 0; --count, samples += step) processChannels<1>(samples, step);
}

template <int32_t width>
void LatticeFilter::processChannels(float* samples, int32_t step) {
    float* backward[width];
    float forward[width];
    for (int32_t i = 0; i < width; ++i) {
        if (++channel >= channels) channel = 0;
        backward[i] = states.data() + channel * (order + 1);
        forward[i] = *gain * samples[i * step];
    }
    for (int32_t k = order - 1; k >= 0; --k) {
        const float reflection = coefficients[k];
        for (int32_t i = 0; i < width; ++i) {
            forward[i] -= reflection * backward[i][k];
            backward[i][k + 1] = reflection * forward[i] + backward[i][k];
        }
    }
    for (int32_t i = 0; i < width; ++i) samples[i * step] = backward[i][0] = forward[i];
}

}  // namespace Zel::H3M
