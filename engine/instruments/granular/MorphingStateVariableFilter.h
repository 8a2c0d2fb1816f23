#pragma once

#include <algorithm>

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M::Granular {

// A stereo state-variable filter that morphs from low-pass through band-pass to high-pass. Each sample is 32
// small steps of the plain filter, folded into one by squaring its matrix, so it stays stable up to the
// highest cutoff. It rings at twice the frequency that it is given. Audio thread.
class MorphingStateVariableFilter {
public:
    void clear() { lowPass = bandPass = Float4{}; }

    void tune(float cyclesPerSample, float resonance) {
        const float angle = 0.19634955f * cyclesPerSample;
        damping = 1.4f - 1.39f * resonance;
        // The matrix of one small step is {{1 - inputToLow, coupling}, {-coupling, bandDecay}}.
        const float kept = 1.0f - angle * angle - angle * damping;
        inputToLow = angle * angle;
        coupling = angle * (1.0f + kept);
        bandDecay = kept * kept - angle * angle;
        for (int squaring = 0; squaring < 5; ++squaring) {
            const float w = inputToLow, v = coupling, u = bandDecay;
            inputToLow = (2.0f - w) * w + v * v;
            coupling = v * (u + 1.0f - w);
            bandDecay = u * u - v * v;
        }
    }
    void setMode(float mode) {  // 0 to 1
        lowWeight = std::max(1.0f - 2.0f * mode, 0.0f);
        highWeight = std::max(2.0f * mode - 1.0f, 0.0f);
        bandWeight = 1.0f - lowWeight - highWeight;
    }

    Float4 process(Float4 x) {  // left and right in the first two lanes
        const Float4 difference = x - lowPass;
        const Float4 low = inputToLow * difference + coupling * bandPass + lowPass;
        const Float4 high = x - damping * bandPass - low;
        bandPass = coupling * difference + bandDecay * bandPass;
        lowPass = clampLanes(low, -1.0f, 1.0f);
        return lowWeight * lowPass + bandWeight * bandPass + highWeight * high;
    }

private:
    Float4 lowPass{}, bandPass{};
    float inputToLow = 0.0f, coupling = 0.0f, bandDecay = 0.0f, damping = 0.0f;
    float lowWeight = 1.0f, bandWeight = 0.0f, highWeight = 0.0f;
};

}  // namespace Zel::H3M::Granular
