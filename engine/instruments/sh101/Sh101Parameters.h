/*
 * Numbers the instrument's parameters from 0 and declares the descriptions that go with them. The
 * values of the sequencer's steps lie in three runs of stepCount numbers, so changing stepCount or
 * inserting a name shifts each number behind it.
 */
#pragma once

#include <span>

#include "engine/core/kxParameterInfo.h"

namespace Zel::H3M::SH101 {

inline constexpr int32_t stepCount = 128;

enum Parameter : int32_t {
    OutputVolume,
    GlobalTranspose,
    ModWheelLfoAmount,
    PortamentoMode,
    PortamentoTime,
    LfoShape,
    LfoSync,
    LfoSpeed,
    LfoPitchModulationAmount,
    VcoRange,
    PulseWidth,
    PulseWidthModulationSource,
    OscSaw,
    OscPulse,
    SubType,
    SubLevel,
    NoiseLevel,
    VcfCutoff,
    VcfReso,
    VcfEnvAmount,
    VcfModAmount,
    VcfKeyboardAmount,
    VcaMode,
    VcaEnvTrig,
    EnvAttack,
    EnvDecay,
    EnvSustain,
    EnvRelease,
    Reserved1,
    Reserved2,
    Reserved3,
    ArpeggiatorUp,
    ArpeggiatorDown,
    ArpeggiatorUpDown,
    ArpeggiatorGate,
    ArpeggiatorHold,
    ArpeggiatorOctaves,
    StepSequencerRecord,
    StepSequencerPlayback,
    StepSequencerClear,
    StepSequencerTimeShiftLeft,
    StepSequencerTimeShiftRight,
    StepSequencerCurrentStep,
    StepSequencerNumPlaybackSteps,
    StepSequencerTie,
    StepSequencerLegato,
    StepSequencerRest,
    StepSequencerTranspose,
    StepSequencerClockSource,
    StepSequencerStepSpeed,
    StepSequencerSwing,
    // Three runs start here: 51 to 178, 179 to 306 and 307 to 434. Step n of a run is its first
    // number plus n, so n must stay below stepCount.
    FirstNote,
    FirstGate = FirstNote + stepCount,
    FirstActive = FirstGate + stepCount,
    StepSequencerLocked = FirstActive + stepCount,
    FrontPanelColor,
    LofiOnOff,
    DecimatorAmount,
    BitCrushAmount,
    LofiDryWet,
    FirstSpare,
    // 441 to 451 are spare, which makes this 452.
    parameterCount = FirstSpare + 11
};

extern const std::span<const kxParameterInfo> parameters;
extern const kxParameterInfo syncedLfoSpeed;  // stands in for LfoSpeed while it is synced

}  // namespace Zel::H3M::SH101
