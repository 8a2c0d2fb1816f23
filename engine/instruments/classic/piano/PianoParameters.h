/*
 * Numbers the piano's parameters and declares the rows that describe them, so that the voice and
 * the table share one set of indices.
 */
#pragma once

#include "engine/core/kxDSP.h"

namespace Zel::H3M::Piano {

enum Parameter : int32_t {
    PickupType,
    PickupHeight,
    PickupDistance,
    PickupClip,
    PickupKeytrack,
    Decay,
    DecayKeytrack,
    Attack,
    AttackMode,
    Release,
    BellOn,
    BellTune,
    BellKey2Tune,
    BellDecay,
    BellMix,
    BellPUMix,
    BellKeytrack,
    NoiseOn,
    NoiseAttack,
    NoiseDecay,
    NoiseFreq,
    NoiseRand,
    NoiseFreqKeytrack,
    NoiseMix,
    Polyphony,
    VeloToLevel,
    VeloToCharacter,
    AttackVelo,
    MasterLevel,
    TremoloBypass,
    TremoloDepth,
    TremoloSync,
    TremoloRate,
    TremoloMode,
    // Sizes the table, so it has to stay last. A new parameter also needs a row at the same
    // position in PianoParameters.cpp.
    parameterCount
};

extern const kxParameterInfo parameters[parameterCount];
extern const kxParameterInfo extendedPolyphonyRow;
extern const kxParameterInfo syncedTremoloRateRow;

// The voices of each step of extendedPolyphonyRow.
inline constexpr int32_t extendedVoiceCounts[] = {1, 2, 3, 4, 5, 6, 8, 10, 12, 14, 16, 20, 25, 30, 35, 40};

}  // namespace Zel::H3M::Piano
