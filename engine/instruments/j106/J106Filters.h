#pragma once

#include <cmath>

#include "engine/blocks/filters/RcLowpass.h"
#include "engine/instruments/common/SvfStage.h"

namespace Zel::H3M::J106 {

// The low-passes of four voices, one in each SIMD lane: two state-variable stages with saturating feedback,
// stepped twice per sample. A single one would spend its time waiting for its own last result.
class J106VoiceFilter {
public:
    // What a voice keeps of its filter between slices.
    struct State {
        SvfStage stages[2];
        float feedback = 0.0f;
    };

    explicit J106VoiceFilter(float knee) : knee(knee), kneeGain(1.0f / knee) {}

    void load(size_t lane, const State& state) {
        for (size_t i = 0; i < 2; ++i) {
            stages[i].bandState[lane] = state.stages[i].bandState;
            stages[i].lowState[lane] = state.stages[i].lowState;
        }
        feedback[lane] = state.feedback;
    }
    void store(size_t lane, State& state) const {
        for (size_t i = 0; i < 2; ++i)
            state.stages[i] = {stages[i].bandState[lane], stages[i].lowState[lane]};
        state.feedback = feedback[lane];
    }

    // resonance: 0 to 0.735, where it oscillates.
    Float4 process(Float4 x, Float4 cyclesPerSample, Float4 resonance) {
        const Tuning tuning = tuningOf(cyclesPerSample, resonance);
        Stage::Output output{};
        for (int32_t step = 0; step < 2; ++step) {
            output =
                stages[1].step(stages[0].step(x + softKnee(feedback, knee, kneeGain), tuning).low, tuning);
            feedback = output.band;
        }
        return output.low;
    }

private:
    using Tuning = BasicSvfTuning<Float4>;
    using Stage = BasicSvfStage<Float4>;

    static Tuning tuningOf(Float4 cyclesPerSample, Float4 resonance) {
        const Float4 w = 1.5707964f * atMost(cyclesPerSample, Tuning::highestCyclesPerSample), w2 = w * w;
        const Float4 sine =
            w * (1.0f - w2 * (1.0f / 6.0f) * (1.0f - w2 * (1.0f / 20.0f) * (1.0f - w2 * (1.0f / 42.0f))));
        const Float4 cosine = 1.0f - w2 * 0.5f * (1.0f - w2 * (1.0f / 12.0f) * (1.0f - w2 * (1.0f / 30.0f)));
        return Tuning::fromAngle(sine, cosine, 2.0f - 2.0f * resonance);
    }

    const float knee, kneeGain;
    Stage stages[2];
    Float4 feedback{};
};

// The fixed colour of the output stage: a treble lift on the sum of the voices.
class J106ToneFilter {
public:
    void clear() { band = low = 0.0f; }
    bool isAtRest() const { return std::abs(band) < 1e-6f && std::abs(low) < 1e-6f; }

    float process(float x) {
        const float bandOutput = 0.19526215f * band + 0.2761424f * (x - low);
        const float lowOutput = 0.2761424f * band + low + 0.3905243f * (x - low);
        band = 2.0f * bandOutput - band;
        low = 2.0f * lowOutput - low;
        return 4.0f * x - 3.0f * bandOutput - 3.0f * lowOutput;
    }
    float processSilence() {
        const float output = process(0.0f);
        band = flushTiny(band);
        low = flushTiny(low);
        return output;
    }

private:
    float band = 0.0f;
    float low = 0.0f;
};

}  // namespace Zel::H3M::J106
