/*
 * Turns the raw knob targets of a reverb into the units its audio code works in, and builds the
 * parameter table behind those knobs. A reverb hands its own laws to applyLaws whenever a
 * parameter changes. The target is rewritten in place, so a second pass over the same value would
 * scale it twice.
 */
#pragma once

#include <array>
#include <cstdint>

#include "fixed_block_fx/frame/Effect.h"
#include "fixed_block_fx/reverbs/CutFilters.h"

namespace Zel::FixedBlock {

// What all reverbs share: eight parameters, and straight-line laws for them.
struct Reverb : Effect {
    enum Parameter { DryWet, PreDelay, Early, Density, Diffusion, Decay, LoCut, HiCut };

    struct Law {
        // The range is a span, not an upper end: {0.47, 0.35} reaches 0.82.
        float range, lowest;
    };
    using Laws = std::array<Law, 5>;  // from PreDelay to Decay

    void applyLaws(int32_t index, const Laws& laws) {
        float& target = paramTarget[index];
        // With the law {8063, 128}, a PreDelay target of 0.5 becomes 4159.5, which halfPreDelay
        // turns into 2079 frames.
        if (index >= PreDelay && index <= Decay)
            target = target * laws[index - PreDelay].range + laws[index - PreDelay].lowest;
        if (index == LoCut) target = loCutPosition(target);
        if (index == HiCut) target = hiCutPosition(target);
    }

    // In the stereo reverbs "PreDel" counts interleaved samples.
    int32_t halfPreDelay() const { return int32_t(paramTarget[PreDelay]) / 2; }
};

struct ReverbDefaults {
    int32_t decay, loCut, hiCut;
    int32_t lowestPreDelay = 1;
};

constexpr std::array<EffectParameter, 8> reverbParameters(ReverbDefaults defaults) {
    return {{
        {"DryWet", UnitWetShare, 0, 0, 50, 0, 100, 1.0f},
        {"PreDel", UnitPercent, 0, 2, 50, defaults.lowestPreDelay, 100, 1.0f},
        {"Early", UnitPercent, 0, 2, 50, 0, 100, 1.0f},
        {"Dnsity", UnitPercent, 0, 3, 50, 0, 100, 1.0f},
        {"Diffus", UnitPercent, 0, 4, 50, 0, 100, 1.0f},
        {"Decay", UnitPercent, 0, 5, defaults.decay, 0, 100, 1.0f},
        {"Lo Cut", UnitPercent, 0, 6, defaults.loCut, 0, 100, 1.0f},
        {"Hi Cut", UnitPercent, 0, 7, defaults.hiCut, 0, 100, 1.0f},
    }};
}

}  // namespace Zel::FixedBlock
