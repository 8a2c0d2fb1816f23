/*
 * Gives each parameter a number and declares the table and the lookups that go by it. The enum
 * counts the rows from 0, so parameterCount, being last, sizes the table. Lookups that take a
 * kxDSP depend on its present values; isDynamic and rowThatDependsOn depend on the index alone.
 */
#pragma once

#include <string_view>

#include "engine/core/kxDSP.h"

namespace Zel::H3M::Poly {

// Some neighbours are read by offset and must stay together: attack, decay, sustain, release;
// depth fade, sync, rate, shape; a velocity, wheel or pressure destination and its depth.
enum Parameter : int32_t {
    Polyphony,
    GlideAll,
    PitchBendRange,
    Doubling,
    DoublingDetune,
    GlideTime,
    Osc1Range,
    Osc1Fine,
    Osc1Shape,
    Osc1EnvShape,
    Osc1Quad,
    Osc1QuadDetune,
    SubOscShape,
    Osc2Range,
    Osc2Fine,
    Osc2MicroDetune,
    Osc2Shape,
    Osc2EnvShape,
    Osc2Sync,
    Osc2Phase,
    VoiceEQGain,
    VoiceEQFreq,
    VoiceEQKeytrack,
    VoiceEQDrive,
    MixOsc1,
    MixOsc2,
    MixSubOsc,
    MixRing,
    MixDrive,
    LpfCutoff,
    LpfReso,
    LpfSlope,
    LpfDrive,
    LpfEnv,
    LpfKey,
    Env1Att,
    Env1Dec,
    Env1Sus,
    Env1Rel,
    Env2Att,
    Env2Dec,
    Env2Sus,
    Env2Rel,
    Env3StartLevel,
    Env3AttackTime,
    Env3Slope1,
    Env3Slope2,
    Env3Dest,
    LFO1Dest,
    LFO1Depth,
    LFO1DepthFade,
    ModLfoMode,
    ModLfoRate,
    ModLfoShape,
    Mod1Dest,
    Mod1Source,
    Mod1Depth,
    Mod2Dest,
    Mod2Depth,
    LFO2DepthFade,
    ModLfo2Mode,
    ModLfo2Rate,
    ModLfo2Shape,
    AmpShape,
    AmpLevel,
    Width,
    VeloDest,
    VeloDepth,
    VeloDest2,
    VeloDepth2,
    MWDest,
    MWDepth,
    ATDest,
    ATDepth,
    parameterCount
};

// From the longest note to the shortest, so a higher step is a faster LFO.
inline constexpr std::string_view syncedRates =
    "8/4|6/4|5/4|4/4|7/8|3/4|5/8|2/4|1/4D|1/2T|1/4|1/8D|1/4T|1/8|1/16D|1/8T|1/16|1/32D|1/16T|1/32";

extern const kxParameterInfo parameters[parameterCount];
extern const kxParameterInfo tenVoicesRow;  // in place of Polyphony

int32_t stepOf(const kxDSP& values, int32_t index);

// Some rows change their type with another parameter. Any thread.
bool isDynamic(int32_t index);
const kxParameterInfo* currentRow(const kxDSP& values, int32_t index);
int32_t rowThatDependsOn(int32_t index);  // -1 for none

}  // namespace Zel::H3M::Poly
