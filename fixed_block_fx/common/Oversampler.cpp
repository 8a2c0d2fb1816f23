/*
 * Raises a block to four times the sample rate and low-passes it there. `upsample` draws straight
 * lines between input frames, and its filter removes the images that this leaves. `process` runs
 * the same kind of filter, with a state of its own, after the shaper and before it keeps one frame
 * in four. Filter states and the last input frame carry over between blocks.
 */
#include "fixed_block_fx/common/Oversampler.h"

#include <cmath>
#include <numbers>

#include "fixed_block_fx/common/Numeric.h"

namespace Zel::FixedBlock {

namespace {

struct LowpassCoefficients {
    float integratorGain, stateDecay, inputGain;
};

[[gnu::init_priority(101)]] const LowpassCoefficients oversamplingLowpassCoefficients = [] {
    constexpr float angle = 16000.0f * std::numbers::pi_v<float> / (4.0f * sampleRate);
    constexpr float damping = std::numbers::sqrt2_v<float>;
    const float gain = float(2.0 * std::tan(double(angle))), tangent = gain * 0.5f;
    const float norm = 1.0f / ((tangent + damping) * tangent + 1.0f);
    return LowpassCoefficients{gain, 1.0f - (norm * damping + norm * gain * 0.5f) * gain, norm * gain};
}();

// A two-pole section with one sample of delay. Its output, `low`, is inverted.
void advanceSection(const LowpassCoefficients& coefficients, Frame& band, Frame& low, Frame input) {
    // Both updates use the old values of `band` and `low`, which makes the sample of delay. With a
    // constant input, `band` settles at 0 and `low` at minus the input, so the gain there is 1.
    const Frame newLow = low + coefficients.integratorGain * band;
    band = flushTiny(coefficients.stateDecay * band) - flushTiny(low + input) * coefficients.inputGain;
    low = newLow;
}

}  // namespace

void OversamplingLowpass::filterOversampledBlock(OversampledBlock& block) {
    const LowpassCoefficients coefficients = oversamplingLowpassCoefficients;
    OversamplingLowpass state = *this;  // so that it can stay in registers
    for (Frame& frame : block) {
        advanceSection(coefficients, state.band1, state.low1, frame);
        // The minus signs here and below undo the inversion of each section.
        advanceSection(coefficients, state.band2, state.low2, -state.low1);
        frame = -state.low2;
    }
    *this = state;
}

// Interpolates linearly, which delays the signal by one frame.
OversampledBlock Oversampler::upsample(const StereoBlock& block, float gain) {
    OversampledBlock oversampled;
    for (int n = 0; n < blockFrames; ++n) {
        const Frame x = gain * block[n];
        // After a frame of 0, an input of 1 gives 0, 0.25, 0.5 and 0.75, and the next group starts
        // at 1. As `previous` includes the gain, a change of gain is also spread over four steps.
        oversampled[4 * n] = previous;
        oversampled[4 * n + 1] = x * 0.25f + previous * 0.75f;
        oversampled[4 * n + 2] = x * 0.5f + previous * 0.5f;
        oversampled[4 * n + 3] = x * 0.75f + previous * 0.25f;
        previous = x;
    }
    upFilter.filterOversampledBlock(oversampled);
    return oversampled;
}

}  // namespace Zel::FixedBlock
