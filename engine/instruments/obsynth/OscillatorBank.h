#pragma once

#include <cstdint>

#include "engine/blocks/maths/Float4.h"
#include "engine/instruments/common/PolyBlep.h"

namespace Zel::H3M::OBSynth {

// The lanes of a voice's oscillators and levels.
namespace Lane {
enum : int32_t { osc1, osc2, sub, noise };
}

// Band-limited oscillators, one to a lane, that morph from triangle through saw to pulse.
class OscillatorBank {
public:
    struct Waves {
        Float4 shapes;  // 0 triangle, 0.5 saw, 1 pulse
        Float4 pulseWidths;
        Float4 phaseOffsets;  // cycles, above -16
    };

    void start(Float4 startPhases) {
        phases = startPhases;
        integrators = Float4{};
    }

    // increments: cycles per sample.
    Float4 next(Float4 increments, const Waves& waves) {
        increments = atMost(increments, 0.5f);
        const PolyBlep blep(increments);
        const Float4 shifted = fractionOf(phases + waves.phaseOffsets + 16.0f);
        const Float4 saw = -blep.risingSaw(shifted), pulse = blep.pulse(shifted, waves.pulseWidths);
        integrators = integrators * (1.0f - increments) + increments * pulse;
        phases = blep.advance(phases);
        const Float4 fromSaw = 1.0f - 2.0f * waves.shapes;
        return waves.shapes < 0.5f ? 2.0f * waves.shapes * saw - fromSaw * 4.0f * integrators
                                   : saw + fromSaw * (saw - 0.8f * pulse);
    }

    // Oscillator 2 restarts the others. The sample in which it does is computed in two parts.
    Float4 nextSynced(Float4 increments, const Waves& waves) {
        if (phases[Lane::osc2] + increments[Lane::osc2] < 1.0f) return next(increments, waves);
        const float share = (1.0f - phases[Lane::osc2]) / increments[Lane::osc2];
        const Float4 before = next(increments * share, waves);
        phases = Float4{0.0f, phases[Lane::osc2]};
        if (share >= 1.0f) return before;
        const Float4 after = next(increments * (1.0f - share), waves);
        return after + (before - after) * share;
    }

private:
    static Float4 fractionOf(Float4 positive) {
        using Int4 = int32_t __attribute__((vector_size(16)));
        return positive - __builtin_convertvector(__builtin_convertvector(positive, Int4), Float4);
    }

    Float4 phases{};       // 0 to below 1
    Float4 integrators{};  // leaky: they turn the pulse into the triangle
};

}  // namespace Zel::H3M::OBSynth
