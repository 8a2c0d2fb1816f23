#pragma once

#include "engine/core/kxParameterInfo.h"
#include "engine/parameters/ContinuousTypes.h"

namespace Zel::H3M::FMBass {

// In the keys, "Harm" and "H" mean the sweep oscillators and "Spike" the Kick-In.
// clang-format off
enum Parameter : int32_t {
    Harm1, Harm2, HarmSlope, HarmKeytrack, HarmWave, HarmShape, HarmShapeEnvDec, HarmShapeEnvDep, HarmDist,
    DistAtt, DistDec, DistSus, HSpikeDist,
    NoiseLev, NoiseAtt, NoiseDec, NoiseCol, NoiseStereo,
    SubLevel, FundVol, OctVol, SpikeOn, HSpikeLen, HSpikeFreq, HSpikeLev, HSpikeKeyT,
    FMode, FCutoff, FReso, FEnv, FKeyT,
    HarmEnvOn, HAtt, HDec, HSus, HRel, HEnvDepth, HModDest, AAtt, ADec, ASus, ARel, FAtt, FDec, FSus, FRel,
    PitchEnvInitLev, PitchEnvInitTime, PitchEnvSlope, PitchEnvSlopeRel,
    LFOVibDep, LFOHarmDep, LFOFiltDep, LFOSync, LFORate, LFOShape, LFOTriggerMode, LFOFade, HLFOModDest,
    LFOMW,
    Velo2Amp, Velo2Harm, Velo2Filter, Velo2Spike, HVeloModDest,
    RandMode, RandRate, RandFade, RandSmooth, RandDrift, RandFiltDep, RandHarmDep, HRandModDest,
    GlideTime, GlideMode, BendRangeDown, BendRangeUp, Transpose, Polyphony, Unison, UnisonVoices,
    UnisonDetune, UnisonSpread, MasterVol,
    Reserv1, Reserv2, Reserv3, Reserv4, Reserv5, Reserv6, Reserv7, Reserv8, Reserv9, Reserv10,
    parameterCount
};
// clang-format on

extern const kxParameterInfo parameters[parameterCount];
// These stand in for the table's rows while their modulator follows the tempo.
extern const kxParameterInfo syncedLfoRate;
extern const kxParameterInfo syncedRandRate;

extern const kxParameterTypeExp sweepFrequencyType;  // Hz

}  // namespace Zel::H3M::FMBass
