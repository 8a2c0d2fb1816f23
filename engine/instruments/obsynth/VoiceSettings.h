#pragma once

#include "engine/instruments/common/CurveEnvelope.h"
#include "engine/instruments/common/LfoState.h"
#include "engine/instruments/obsynth/ModulationRoutes.h"

namespace Zel::H3M::OBSynth {

struct LfoSettings {
    void applyTo(LfoState& lfo, float secondsPerSample) const;

    int32_t shape = LfoState::Sine;
    int32_t direction = LfoState::Both;
    float hz = 0.0f;  // these two with the mod wheel's share
    float depth = 1.0f;
    float aftertouchToDepth = 0.0f;
    int32_t stepCount = 2;
    int32_t steps[LfoState::mostSteps] = {};  // semitones
    bool oneShot = false;
    float delaySeconds = 0.0f, fadeSeconds = 0.0f;
};

struct EnvelopeSettings {
    RisingCurve curve;  // of all stages
    int32_t mode = CurveEnvelope::Adsr;
    float delay = 0.0f, attack = 0.0f, decay = 0.0f, release = 0.0f;  // seconds
    float sustain = 1.0f;
    float syncedCyclesPerBeat = 0.0f;  // 0 while it isn't synced
    // Seconds that the lowest velocity and the lowest key add.
    float velocityToAttack = 0.0f, velocityToDecay = 0.0f, keyToAttack = 0.0f, keyToDecay = 0.0f;
};

// The instrument's parameters as its voices need them. Modulation amounts are -1 to 1.
struct VoiceSettings {
    enum Glide : int32_t { GlideOff, GlideLegato, GlideAll, GlidePoly };
    enum BendTarget : int32_t { BendBoth, BendOsc1, BendOsc2 };
    enum PanMode : int32_t { LeftRight, LeftCentreRight, LeftCentreRightCentre, RandomPan };

    void update(const kxDSP& synth);  // from its stored values and its context

    int32_t oversampling = 1;
    float sampleRate = 44100.0f;  // as the voices render: with the oversampling
    float secondsPerSample = 1.0f / 44100.0f;

    struct {
        float pitch, pan, phase, pulseWidth, cutoff, glide, envelope, lfo;
    } calibration{};  // what the values of the table are scaled by
    float drift = 0.0f;

    int32_t glideMode = GlideOff;
    float glideSecondsPerSemitone = 0.0f;
    bool glideHasFixedTime = false;
    int32_t glideThreshold = 0;  // samples, without the oversampling
    int32_t bendTarget = BendBoth;
    float unisonDetune = 0.0f, wheelToUnisonDetune = 0.0f;
    float velocityToPitch[2] = {};

    float osc1Ratio = 1.0f, osc2Ratio = 1.0f, osc2KeyFollow = 1.0f;
    bool oscSync = false;
    float shapes[2] = {}, pulseWidths[2] = {};
    float subShape = 0.0f, subPhase = 0.0f;
    Float4 levels{}, velocityToLevels{}, keyToLevels{};  // by Lane

    Float4 filterKnobs{};  // cutoff, resonance, band-pass mix, pole blend
    float filterMode = 0.0f;
    float velocityToCutoff = 0.0f, velocityToResonance = 0.0f, velocityToMode = 0.0f,
          velocityToBandPass = 0.0f;
    float keyToCutoff = 0.0f, keyToResonance = 0.0f;
    float env2Amount = 0.0f, velocityToEnv2 = 0.0f;
    float env3Amount = 0.0f, velocityToEnv3 = 0.0f;

    float panSpread = 0.0f, keyToPan = 0.0f;
    int32_t panMode = LeftRight;
    int32_t panSpreadSamples = 0;  // without the oversampling

    float modWheel = 0.0f;          // within its range
    EnvelopeSettings envelopes[3];  // amplifier, filter, modulation
    LfoSettings globalLfo, voiceLfo;
    ModulationRoutes routes;
};

}  // namespace Zel::H3M::OBSynth
