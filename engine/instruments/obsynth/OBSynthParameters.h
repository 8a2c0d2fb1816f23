/*
 * Numbers the instrument's parameters and declares the constant tables that describe them. The
 * numbers are plain indices into the parameter table and the set of changed settings, so their
 * order is part of the design. OBSynth.cpp also tests for ranges of neighbours to decide what to
 * reload and which parameters belong to the arpeggiator and sequencer. Moving or inserting an
 * entry therefore means checking the table and those ranges as well.
 */
#pragma once

#include <span>

#include "engine/core/kxParameterInfo.h"
#include "engine/parameters/CurveTypes.h"

namespace Zel::H3M::OBSynth {

// These two set the size of the pattern blocks in the enum, so changing either shifts all the
// numbers behind them.
inline constexpr int32_t stepCount = 32;
inline constexpr int32_t laneCount = 4;

// clang-format off
enum Parameter : int32_t {
    // Starts at 0, which leaves negative numbers free for special meanings such as a route without
    // a switch.
    Polyphony, VoicesPitchCalibration, VoicesPanCalibration, VoicesPhaseCalibration,
    VoicesPulseWidthCalibration, VoicesCutoffCalibration, VoicesPortamentoCalibration, VoicesEnvCalibration,
    VoicesLfoCalibration, PitchStability, GlideMode, GlideTime, GlideThreshold, OutputVolume, PanSpread,
    PanSpreadMode, PanSpreadTime,

    Osc1Frequency, Osc1Shape, OscSync, Osc1PW, Osc2Frequency, Osc2Detune, Osc2Shape, Osc2LFO, Osc2PW, Osc1Mix,
    Osc2Mix, SubShape, SubMix, NoiseMix, FltCutoff, FltRez, FltMode, FltBandPassXfade, FltPoleXfade,

    // For each of the three envelopes the run from its mode to its release is tested as one range.
    // Only the second and third have a delay.
    Env1Model, Env1Mode, Env1TempoSync, Env1Attack, Env1Decay, Env1Sustain, Env1Release, FltEnvModel,
    FltEnvMode, FltEnvTempoSync, FltDelay, FltAttack, FltDecay, FltSustain, FltRelease, FltEnvAmount,
    Env3Model, Env3Mode, Env3TempoSync, Env3Delay, Env3Attack, Env3Decay, Env3Sustain, Env3Release,
    Env3Amount,

    // The switches come first and then the amounts, in the same order. The routes name both
    // explicitly, so nothing is worked out from the distance between them. The pair for the filter
    // mode stands at the end of the enum.
    Env3GlobalLfoOnOff, Env3Osc1PitchOnOff, Env3Osc2PitchOnOff, Env3CutoffOnOff, Env3ResonanceOnOff,
    Env3Osc1PWOnOff, Env3Osc2PWOnOff, Env3Osc1ShapeOnOff, Env3Osc2ShapeOnOff, Env3Osc1LevelOnOff,
    Env3Osc2LevelOnOff, Env3SubLevelOnOff, Env3NoiseLevelOnOff, Env3GlobalLfoAmount, Env3Osc1PitchAmount,
    Env3Osc2PitchAmount, Env3CutoffAmount, Env3ResonanceAmount, Env3Osc1PWAmount, Env3Osc2PWAmount,
    Env3Osc1ShapeAmount, Env3Osc2ShapeAmount, Env3Osc1LevelAmount, Env3Osc2LevelAmount, Env3SubLevelAmount,
    Env3NoiseLevelAmount,

    NotePriority, PitchBendUpRange, PitchBendDownRange, PitchBendOscMode, ModWheelParameter, Oversampling,
    Osc2KeyboardFollow,

    // Scales all the cross-modulation amounts of this group together.
    XModGlobalAmount, Osc2XModTargetOsc1LevelOnOff, Osc2XModTargetOsc1PhaseOnOff,
    Osc2XModTargetOsc1PitchOnOff, Osc2XModTargetOsc1ShapeOnOff, Osc2XModTargetOsc1PWOnOff,
    Osc1XModTargetOsc2PhaseOnOff, Osc2XModTargetFltCutoffOnOff, Osc2XModTargetFltModeOnOff,
    Osc2XModTargetFltBPmixOnOff, Osc2XModTargetOsc1Level, Osc2XModTargetOsc1Phase, Osc2XModTargetOsc1Pitch,
    Osc2XModTargetOsc1Shape, Osc2XModTargetOsc1PW, Osc1XModTargetOsc2Phase, Osc2XModTargetFltCutoff,
    Osc2XModTargetFltMode, Osc2XModTargetFltBPmix,

    // Has no pair for the resonance, unlike the voice LFO further down.
    GlobalLfoShape, GlobalLfoSpeed, GlobalLfoSync, GlobalLfoRetrigger, GlobalLfoDirection,
    GlobalLfoGlobalDepth, GlobalLfoOsc1PitchOnOff, GlobalLfoOsc2PitchOnOff, GlobalLfoOsc1PWOnOff,
    GlobalLfoOsc2PWOnOff, GlobalLfoOsc1ShapeOnOff, GlobalLfoOsc2ShapeOnOff, GlobalLfoOsc1LevelOnOff,
    GlobalLfoOsc2LevelOnOff, GlobalLfoSubLevelOnOff, GlobalLfoNoiseLevelOnOff, GlobalLfoCutoffOnOff,
    GlobalLfoFilterModeOnOff, GlobalLfoFilterModeBPMixOnOff, GlobalLfoVoicePanOnOff, GlobalLfoOsc1PitchAmount,
    GlobalLfoOsc2PitchAmount, GlobalLfoOsc1PWAmount, GlobalLfoOsc2PWAmount, GlobalLfoOsc1ShapeAmount,
    GlobalLfoOsc2ShapeAmount, GlobalLfoOsc1LevelAmount, GlobalLfoOsc2LevelAmount, GlobalLfoSubLevelAmount,
    GlobalLfoNoiseLevelAmount, GlobalLfoCutoffAmount, GlobalLfoFilterModeAmount,
    GlobalLfoFilterModeBPMixAmount, GlobalLfoVoicePanAmount,

    // The four level amounts must stay next to each other, here and among the key tracking ones: a
    // change to any of them is recognised by the first and last of its four.
    VelocityOsc1LevelAmount, VelocityOsc2LevelAmount, VelocitySubLevelAmount, VelocityNoiseLevelAmount,
    VelocityCutoffAmount, VelocityResonanceAmount, VelocityEnv1Attack, VelocityEnv2Attack, VelocityEnv3Attack,
    VelocityEnv1Decay, VelocityEnv2Decay, VelocityEnv3Decay, KeyTrackOsc1LevelAmount, KeyTrackOsc2LevelAmount,
    KeyTrackSubLevelAmount, KeyTrackNoiseLevelAmount, KeyTrackCutoffAmount, KeyTrackResonanceAmount,
    KeyTrackEnv1Attack, KeyTrackEnv2Attack, KeyTrackEnv3Attack, KeyTrackEnv1Decay, KeyTrackEnv2Decay,
    KeyTrackEnv3Decay, KeyTrackVoicePanAmount,

    // These amounts have no switches. Those that feed the modulation routes do nothing at 0.5, the
    // middle of their range.
    ModWheelGlobalLfoAmount, ModWheelGlobalLfoSpeedAmount, ModWheelVoiceLfoAmount,
    ModWheelVoiceLfoSpeedAmount, ModWheelCutoffAmount, ModWheelResonanceAmount, ModWheelFilterModeAmount,
    ModWheelFilterModeBPMixAmount, ModWheelUnisonDetuneAmount, AftertouchGlobalLfoAmount,
    AftertouchVoiceLfoAmount, AftertouchCutoffAmount, AftertouchResonanceAmount, AftertouchFilterModeAmount,
    AftertouchFilterModeBPMixAmount, ModWheelOsc1PWAmount, ModWheelOsc2PWAmount,

    UnisonVoices, UnisonDetuneAmount, GlideTimeMode,

    VoiceLfoShape, VoiceLfoSpeed, VoiceLfoSync, VoiceLfoOneShot, VoiceLfoDirection, VoiceLfoGlobalDepth,
    VoiceLfoDelay, VoiceLfoRamp, VoiceLfoOsc1PitchOnOff, VoiceLfoOsc2PitchOnOff, VoiceLfoOsc1PWOnOff,
    VoiceLfoOsc2PWOnOff, VoiceLfoOsc1ShapeOnOff, VoiceLfoOsc2ShapeOnOff, VoiceLfoOsc1LevelOnOff,
    VoiceLfoOsc2LevelOnOff, VoiceLfoSubLevelOnOff, VoiceLfoNoiseLevelOnOff, VoiceLfoCutoffOnOff,
    VoiceLfoResonanceOnOff, VoiceLfoFilterModeOnOff, VoiceLfoFilterModeBPMixOnOff, VoiceLfoVoicePanOnOff,
    VoiceLfoOsc1PitchAmount, VoiceLfoOsc2PitchAmount, VoiceLfoOsc1PWAmount, VoiceLfoOsc2PWAmount,
    VoiceLfoOsc1ShapeAmount, VoiceLfoOsc2ShapeAmount, VoiceLfoOsc1LevelAmount, VoiceLfoOsc2LevelAmount,
    VoiceLfoSubLevelAmount, VoiceLfoNoiseLevelAmount, VoiceLfoCutoffAmount, VoiceLfoResonanceAmount,
    VoiceLfoFilterModeAmount, VoiceLfoFilterModeBPMixAmount, VoiceLfoVoicePanAmount,

    ModWheelMin, ModWheelMax, VelocityFilterModeAmount, VelocityFilterModeBPMixAmount, SubPhase,

    GlobalLfoSteps, GlobalLfoStep1, GlobalLfoStep2, GlobalLfoStep3, GlobalLfoStep4, GlobalLfoStep5,
    GlobalLfoStep6, GlobalLfoStep7, GlobalLfoStep8, GlobalLfoStep9, GlobalLfoStep10, GlobalLfoStep11,
    GlobalLfoStep12, GlobalLfoStep13, GlobalLfoStep14, GlobalLfoStep15, GlobalLfoStep16, VoiceLfoSteps,
    VoiceLfoStep1, VoiceLfoStep2, VoiceLfoStep3, VoiceLfoStep4, VoiceLfoStep5, VoiceLfoStep6, VoiceLfoStep7,
    VoiceLfoStep8, VoiceLfoStep9, VoiceLfoStep10, VoiceLfoStep11, VoiceLfoStep12, VoiceLfoStep13,
    VoiceLfoStep14, VoiceLfoStep15, VoiceLfoStep16,

    // Begins the block that ends with the last lane transpose and goes to applyPlayParameter
    // instead of the settings. It also ends the search for changes that voices must hear of, so a
    // parameter that updateVoice handles has to stand before it.
    ArpeggiatorStepSeqSyncToDaw, ArpeggiatorOn, ArpeggiatorSync, ArpeggiatorSpeed, ArpeggiatorRange,
    ArpeggiatorHold, ArpeggiatorGate, ArpeggiatorPlayMode, ArpeggiatorPattern, ArpeggiatorStride,
    ArpeggiatorStrideReset, ArpeggiatorSwing, StepSequencerOn, StepSequencerPlaybackMode, StepSequencerClear,
    StepSequencerTimeShiftLeft, StepSequencerTimeShiftRight, StepSequencerCurrentStep,
    StepSequencerNumPlaybackSteps,

    // Just the first of 128 numbers has a name. Lane 2, step 5, both counted from 0, is FirstNote
    // + 2 * 32 + 5 = FirstNote + 69, and its velocity is FirstVelocity + 69.
    FirstNote,  // lane by lane, as the velocities
    FirstVelocity = FirstNote + laneCount * stepCount,
    // One gate for each step, shared by the lanes, so this block has 32 numbers and not 128.
    FirstGate = FirstVelocity + laneCount * stepCount,
    FirstLaneTranspose = FirstGate + stepCount,

    // The explicit value skips the four transposes, of which just the first is named. From here on
    // the parameters are ordinary settings again.
    VelocityOsc1PitchAmount = FirstLaneTranspose + laneCount,
    VelocityOsc2PitchAmount, VelocityFltEnvAmount, VelocityEnv3Amount, Env3FltModeOnOff, Env3FltModeAmount,
    // Counts the unnamed pattern entries too, as it follows from the last number. It must stay
    // last, because it sets the size of the set of changed settings.
    parameterCount
};
// clang-format on

extern const std::span<const kxParameterInfo> parameters;

// A row that stands in for one of the table while a switch is on.
struct ParameterVariant {
    // The row is in force while this parameter is at 0.5 or more. The parameter it describes is
    // given by the row's own index.
    int32_t switchIndex;
    kxParameterInfo row;
};
extern const ParameterVariant parameterVariants[4];

// Both in Hz.
extern const kxParameterInterpolated<kxParameterTypeExp> cutoffType;
// Serves the arpeggiator's speed too while that is not synced to the tempo.
extern const kxParameterInterpolated<kxParameterTypeVariableExp> lfoRateType;

}  // namespace Zel::H3M::OBSynth
