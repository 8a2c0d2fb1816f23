/*
 * Filters four voices at once, one per SIMD lane. Before a block a lane is given its tuning and
 * its voice's state; process() then advances the four lanes by one sample, and save() hands the
 * state back. The tuning is not part of that state, so a lane that changes voices needs both.
 */
#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

// A four-pole low-pass whose resonance saturates. One ladder is a single dependent chain, so four of them run
// side by side in SIMD lanes; between blocks each rests in its voice.
class H3SynthLadder {
public:
    struct Tuning {
        float coefficient = 0.0f;
        float feedback = 0.0f;
    };
    struct State {
        float previousInput = 0.0f;
        float stages[4] = {};
    };

    static Tuning design(float radiansPerSample, float resonance) {
        const float c = 0.278f * radiansPerSample;
        // The cap keeps 1 - g, by which the feedback is multiplied, above 0.
        const float g = std::min(c + 0.426f * c * c, 0.99f);
        const float e = (g - 0.366f) * (g - 0.366f);
        return {g + 0.8f * g * (1.0f - g),
                ((20.0f * e + 7.0f) * e + 2.5f) * 1.0576f * resonance * (1.0f - g)};
    }

    void tune(int32_t lane, const Tuning& tuning) {
        coefficient[lane] = tuning.coefficient;
        feedback[lane] = tuning.feedback;
    }
    void load(int32_t lane, const State& state) {
        previousInput[lane] = state.previousInput;
        for (int32_t i = 0; i < 4; ++i) stages[i][lane] = state.stages[i];
    }
    State save(int32_t lane) const {
        return {previousInput[lane], {stages[0][lane], stages[1][lane], stages[2][lane], stages[3][lane]}};
    }

    Float4 process(Float4 x) {
        // The clamp ends where the cubic below is flat: at 2 it gives 2 * (1 - 4 / 12) = 1.33.
        // Feeding back the difference from the input, not the output itself, lets a steady input
        // settle at a gain of 1 whatever the resonance.
        const Float4 returned = atMost(atLeast(stages[3] - x, -2.0f), 2.0f);
        Float4 input = x - feedback * returned * (1.0f - 0.083333f * returned * returned);
        Float4 before = previousInput;
        previousInput = input;
        for (Float4& stage : stages) {
            // The next stage needs this one's previous output, so it is read before it is
            // overwritten.
            const Float4 old = stage;
            input = stage = coefficient * input + (old + coefficient * (before - 2.0f * old));
            before = old;
        }
        return input;
    }

private:
    Float4 coefficient{};
    Float4 feedback{};
    Float4 previousInput{};
    Float4 stages[4] = {};
};

}  // namespace Zel::H3M
