#pragma once

#include "engine/blocks/maths/Float4.h"
#include "engine/instruments/common/SvfStage.h"

namespace Zel::H3M::OBSynth {

// Two state-variable stages with saturating states, stepped twice per sample. Each morphs from low-pass
// through notch to high-pass, and from there to band-pass.
class MorphingFilter {
public:
    void clear() { stages[0] = stages[1] = {}; }

    // All but the cutoff from 0 to 1. poleBlend: 0 is the first stage alone, 1 both.
    void tune(float cyclesPerSample, float resonance, float poleBlend) {
        poles = poleBlend;
        damping = 2.0f - 2.0f * resonance * (1.0f - 0.1f * poleBlend);
        tuning = SvfTuning::fromCutoff(0.5f * std::min(cyclesPerSample, SvfTuning::highestCyclesPerSample),
                                       damping);
    }

    float process(float x, float mode, float bandPassMix) {
        const float gain = (2.0f - std::abs(2.0f * mode - 1.0f)) * (1.0f - bandPassMix);
        const float inputWeight = gain * mode, lowWeight = gain - 2.0f * inputWeight;
        const float bandWeight = bandPassMix - damping * inputWeight;
        const auto step = [&](SvfStage& stage, float input) {
            const SvfStage::Output output = stage.step(input, tuning);
            return inputWeight * input + bandWeight * output.band + lowWeight * output.low;
        };
        float twoPoles = 0.0f, fourPoles = 0.0f;
        for (int32_t pass = 0; pass < 2; ++pass) {
            twoPoles = step(stages[0], x);
            fourPoles = step(stages[1], twoPoles);
            const Float4 saturated = saturate(Float4{stages[0].bandState, stages[1].bandState});
            stages[0].bandState = saturated[0];
            stages[1].bandState = saturated[1];
        }
        return twoPoles + (fourPoles - twoPoles) * poles;
    }

private:
    static Float4 saturate(Float4 x) {  // close to tanh
        const Float4 square = x * x, fourth = square * square;
        return x * (fourth + (70.0f * square + 600.0f)) /
               (fourth * (square * (1.0f / 24.0f) + 11.0f) + (270.0f * square + 600.0f));
    }

    SvfTuning tuning;
    float damping = 2.0f;
    float poles = 0.0f;
    SvfStage stages[2];
};

}  // namespace Zel::H3M::OBSynth
