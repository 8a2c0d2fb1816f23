/*
 * Names the instrument's parameters and declares the table that describes them. A Parameter is
 * both the identifier stored in a row and the index of that row, which ties this enum to the order
 * of the table in J106Parameters.cpp.
 */
#pragma once

#include "engine/core/kxParameterInfo.h"
#include "engine/parameters/CurveTypes.h"

namespace Zel::H3M::J106 {

// The values count up from 0 without gaps. A new one goes before parameterCount, which must stay
// last to equal their number, and its row goes to the same place in the table.
enum Parameter : int32_t {
    OutputVolume,
    Polyphony,
    AnalogueNess,
    GlideMode,
    GlideTime,
    OscVoiceMode,
    UnisonDetuneAmount,
    Osc1Saw,
    Osc1Pulse,
    SubOn,
    SubLevel,
    NoiseLevel,
    PulseWidthModulation,
    LfoPitchModulationAmount,
    PulseWidthModulationSource,
    ChordModeRecord,
    ChordModeShift1,
    ChordModeShift2,
    ChordModeShift3,
    VcfCutoff,
    VcfReso,
    VcfKeyboardAmount,
    VcfEnvAmount,
    VcfLfoAmount,
    VcfEnvInvert,
    VcfVelocity,
    HpfFrequency,
    VcaMode,
    VcaVelocity,
    EnvAttack,
    EnvDecay,
    EnvSustain,
    EnvRelease,
    Env2Attack,
    Env2Decay,
    Env2Sustain,
    Env2Release,
    LfoShape,
    LfoSync,
    LfoResync,
    LfoSpeed,
    LfoDelay,
    LfoRamp,
    LfoTriggerMode,
    LfoTrigger,
    ModWheelParameter,
    PitchBendUpRange,
    PitchBendDownRange,
    ModWheelLfoDco,
    ModWheelLfoVcf,
    PitchBendVcf,
    ChorusMode1,
    ChorusMode2,
    ChorusNoiseOnOff,
    ChorusDryWetMix,
    ArpeggiatorOnOff,
    ArpeggiatorSync,
    ArpeggiatorSpeed,
    ArpeggiatorRange,
    ArpeggiatorHold,
    ArpeggiatorGate,
    ArpeggiatorMode,
    FilterSaturation,
    FilterDrive,
    NoiseModel,
    parameterCount
};

extern const kxParameterInfo parameters[parameterCount];
// What stands in for the two speeds while they are synced.
extern const kxParameterInfo syncedLfoSpeed;
extern const kxParameterInfo syncedArpeggiatorSpeed;

// Shared with the voice, which converts the cutoff after adding its modulation.
extern const kxParameterInterpolated<kxParameterTypeExp> cutoffType;  // Hz

}  // namespace Zel::H3M::J106
