#pragma once

#include <cmath>

#include "fixed_block_fx/common/Block.h"

namespace Zel::FixedBlock {

// A sample-and-hold at a fraction of the sample rate. A new value is blended with the held one by how far
// into its sample the phase crossed. A step of 1 passes all but the first frame.
class HoldStage {
public:
    void process(StereoBlock& block, float step) {
        const float inverseStep = 1.0f / step;
        HoldStage state = *this;  // so that it can stay in registers
        for (Frame& frame : block) {
            state.phase += step;
            if (state.phase > 1.0f) {
                state.phase -= 1.0f;
                const float share = state.phase * inverseStep;
                state.held = (1.0f - share) * state.held + share * frame;
            }
            frame = state.held;
        }
        *this = state;
    }

private:
    Frame held = {};
    float phase = 0.0f;
};

// The step of the hold stage: 1 at a depth of 0.
inline float holdStep(float depth) {
    const float square = (1.0f - depth) * (1.0f - depth);
    return square * square;
}

// Truncates towards zero, to the steps of a word of that many bits. Samples beyond full scale don't clip.
inline void reduceBits(StereoBlock& block, int bits) {
    const float steps = std::ldexp(1.0f, bits - 1), stepSize = 1.0f / steps;
    for (float& sample : samplesOf(block)) sample = std::trunc(sample * steps) * stepSize;
}

}  // namespace Zel::FixedBlock
