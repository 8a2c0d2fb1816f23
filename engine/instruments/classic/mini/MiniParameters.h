#pragma once

#include "engine/core/kxDSP.h"
#include "engine/parameters/CurveTypes.h"

namespace Zel::H3M::Mini {

enum Parameter : int32_t {
    Polyphony,
    GlideMode,
    GlideTime,
    OutputVolume,
    ExternalInputVolume,
    ExternalInputInvert,
    Osc1Range,
    Osc1Shape,
    Osc1Volume,
    Osc1ToOutput,
    Osc2Pitch,
    Osc2Range,
    Osc2Shape,
    Osc2Volume,
    Osc2ToOutput,
    Osc3Pitch,
    Osc3Range,
    Osc3Shape,
    Osc3Volume,
    Osc3ToOutput,
    Osc3Control,
    NoiseVolume,
    NoiseToOutput,
    NoiseColor,
    LpfCutoff,
    LpfReso,
    LpfContourAmount,
    LpfKeyboardControl1,
    LpfKeyboardControl2,
    Env1Attack,
    Env1Decay,
    Env1Sustain,
    Env1Release,
    FltAttack,
    FltDecay,
    FltSustain,
    FltRelease,
    LfoShape,
    LfoSync,
    LfoSpeed,
    ModSourceLeft,
    ModSourceRight,
    ModMix,
    Oscillator1Modulation,
    FilterModulation,
    AnalogueNess,
    UnisonDetuneAmount,
    ModWheelParameter,
    PatchVolumeParameter,
    LegatoPriority,
    FilterModel,
    ExternalInputEnabled,
    PitchBendUpRange,
    PitchBendDownRange,
    ModWheelTrim,
    Oscillator2Modulation,
    Oscillator3Modulation,
    GlobalPitchTune,
    LfoDirection,
    LfoLevel,
    VcaModulation,
    parameterCount
};

extern const kxParameterInfo parameters[parameterCount];
extern const kxParameterInfo syncedLfoSpeedRow;
extern const kxParameterInterpolated<kxParameterTypeExp> cutoffType;  // voices read it for each sample

inline int32_t stepOf(const kxDSP& values, int32_t index) {
    return parameters[index].type->toStep(values.getParameter(index));
}

}  // namespace Zel::H3M::Mini
