#pragma once

#include "engine/blocks/maths/Float4.h"
#include "engine/core/kxDSP.h"

namespace Zel::H3M::OBSynth {

namespace From {
enum : int32_t { Env3, GlobalLfo, VoiceLfo, ModWheel, Aftertouch, Osc1, Osc2, count };
}

// In rows of four, which a voice modulates as one vector. A pitch of 1 is 48 semitones.
// clang-format off
namespace To {
enum : int32_t {
    Osc1Pitch, Osc2Pitch, Pan, GlobalLfoDepth,
    Osc1Shape, Osc2Shape, Osc1PW, Osc2PW,
    Osc1Level, Osc2Level, SubLevel, NoiseLevel,
    Cutoff, Resonance, BandPassMix, FilterMode,
    Osc1Phase, Osc2Phase,
    count
};
}
// clang-format on

// The depths of the instrument's fixed modulation routes; 0 where there is none or it is switched off.
class ModulationRoutes {
public:
    void update(const kxDSP& synth);  // from its stored values

    float depth(int32_t source, int32_t target) const { return depths[source][target]; }
    Float4 row(int32_t source, int32_t firstTarget) const { return loadFloat4(&depths[source][firstTarget]); }

    // Whether an envelope or an LFO moves any of the row.
    bool isRowMoving(int32_t firstTarget) const { return moving[firstTarget / 4]; }

private:
    float depths[From::count][To::count] = {};
    bool moving[To::count / 4] = {};
};

}  // namespace Zel::H3M::OBSynth
