#pragma once

#include <algorithm>

#include "engine/instruments/classic/modern/ModernShared.h"

namespace Zel::H3M::Modern {

// Raises one channel to twice or four times its sample rate by Catmull-Rom interpolation. Audio thread.
class Upsampler {
public:
    explicit Upsampler(int32_t factor = 1) : factor(factor) {}

    int32_t getFactor() const { return factor; }
    // How many input samples the next output frames take.
    int32_t inputsFor(int32_t frames) const { return (frames + (phase + factor - 1) % factor) / factor; }
    float* clearInput(int32_t count) {
        std::fill_n(samples + history, count, 0.0f);
        return samples + history;
    }
    bool isSilent() const {
        return std::all_of(samples, samples + history, [](float x) { return x == 0.0f; });
    }
    void skip(int32_t frames) { phase = (phase + frames) % factor; }  // while all is silent

    void addTo(float* output, int32_t frames) {
        const float* y = samples;
        for (int32_t i = 0; i < frames; ++i) {
            if (phase == 0) ++y;
            const float f = float(phase) / float(factor);
            const float cubic = 0.5f * (y[3] - y[0]) + 1.5f * (y[1] - y[2]);
            const float quadratic = y[0] - 2.5f * y[1] + 2.0f * y[2] - 0.5f * y[3];
            output[i] += y[1] + f * (0.5f * (y[2] - y[0]) + f * (quadratic + f * cubic));
            if (++phase == factor) phase = 0;
        }
        if (y != samples) std::copy(y, y + history, samples);
    }

private:
    static constexpr int32_t history = 4;

    int32_t factor;
    int32_t phase = 0;  // of the next output frame; at 0 it takes a new input sample
    float samples[history + longestSlice] = {};
};

}  // namespace Zel::H3M::Modern
