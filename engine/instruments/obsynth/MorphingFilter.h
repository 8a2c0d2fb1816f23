#pragma once

#include <cstddef>

#include "engine/blocks/maths/Float4.h"
#include "engine/instruments/common/SvfStage.h"

namespace Zel::H3M::OBSynth {

// The filters of four voices, one in each SIMD lane: two state-variable stages with saturating states,
// stepped twice per sample. Each morphs from low-pass through notch to high-pass, and from there to
// band-pass. A single one would spend its time waiting for its own last result.
class MorphingFilter {
public:
    // What a voice keeps of its filter between slices.
    struct State {
        SvfStage stages[2];
    };
    // For one sample. All but the cutoff from 0 to 1. poleBlend: 0 is the first stage alone, 1 both.
    struct Input {
        Float4 sample, cyclesPerSample, resonance, poleBlend, mode, bandPassMix;
    };

    void load(size_t lane, const State& state) {
        for (size_t i = 0; i < 2; ++i) {
            stages[i].bandState[lane] = state.stages[i].bandState;
            stages[i].lowState[lane] = state.stages[i].lowState;
        }
    }
    void store(size_t lane, State& state) const {
        for (size_t i = 0; i < 2; ++i)
            state.stages[i] = {stages[i].bandState[lane], stages[i].lowState[lane]};
    }

    Float4 process(const Input& input) {
        const Float4 damping = 2.0f - 2.0f * input.resonance * (1.0f - 0.1f * input.poleBlend);
        const Tuning tuning =
            Tuning::fromCutoff(0.5f * atMost(input.cyclesPerSample, Tuning::highestCyclesPerSample), damping);

        const Float4 gain = (2.0f - absolute(2.0f * input.mode - 1.0f)) * (1.0f - input.bandPassMix);
        const Float4 inputWeight = gain * input.mode, lowWeight = gain - 2.0f * inputWeight;
        const Float4 bandWeight = input.bandPassMix - damping * inputWeight;
        const auto step = [&](Stage& stage, Float4 x) {
            const Stage::Output output = stage.step(x, tuning);
            stage.bandState = saturate(stage.bandState);
            return inputWeight * x + bandWeight * output.band + lowWeight * output.low;
        };
        Float4 twoPoles{}, fourPoles{};
        for (int32_t pass = 0; pass < 2; ++pass) {
            twoPoles = step(stages[0], input.sample);
            fourPoles = step(stages[1], twoPoles);
        }
        return twoPoles + (fourPoles - twoPoles) * input.poleBlend;
    }

private:
    using Tuning = BasicSvfTuning<Float4>;
    using Stage = BasicSvfStage<Float4>;

    static Float4 saturate(Float4 x) {  // close to tanh
        const Float4 square = x * x, fourth = square * square;
        return x * (fourth + (70.0f * square + 600.0f)) /
               (fourth * (square * (1.0f / 24.0f) + 11.0f) + (270.0f * square + 600.0f));
    }

    Stage stages[2];
};

}  // namespace Zel::H3M::OBSynth
