#pragma once

#include "engine/core/kxDSP.h"

namespace Zel::H3M::Bassline {

enum Parameter : int32_t {
    Wave,
    Sub,
    Fifth,
    StartPhaseMode,
    Glide,
    EQGain,
    EQFreq,
    EQEnv,
    Cutoff,
    Reso,
    EnvMod,
    HPFCutoff,
    Attack,
    AmpDecay,
    FilterDecay,
    PitchAttack,
    Drive,
    DriveType,
    VeloToAmp,
    VeloToFilter,
    VeloToEQ,
    RetriggerEnv,
    PitchBendRange,
    Level,
    parameterCount
};
extern const kxParameterInfo parameters[parameterCount];

enum class StartPhase { Free, Zero, Half };

// What the parameters mean to the sound at one sample rate. Coefficients and factors are per sample.
struct Settings {
    Settings() = default;
    Settings(const kxDSP& values, float sampleRate);

    // The filter's coefficient for a value of Cutoff, before envelope and mod wheel.
    float cutoffAt(float value) const;

    float inverseRate = 0.0f;

    float rampHeight = 1.0f;  // 0 is a square, 1 a saw, 1.5 a saw an octave up
    float sawWeight = 1.0f;
    float sineAmount = 0.0f;
    float subLevel = 0.0f;
    float fifthLevel = 0.0f;
    StartPhase startPhase = StartPhase::Free;
    float glideCoefficient = 0.0f;
    float pitchEnvelopeStart = 0.0f;

    float boostDecibels = 0.0f;
    float boostEnvelopeDecibels = 0.0f;
    float boostHarmonic = 1.0f;  // times the note's frequency
    float boostHarmonicDepth = 0.0f;

    float cutoff = 0.0f;  // the knob's value
    float cutoffOffset = 0.0f;
    float envelopeDepth = 0.0f;
    float damping = 0.0f;
    float filterDecayCoefficient = 0.0f;  // also of the boost's envelopes
    float highPassCoefficient = 0.0f;

    float attackStart = 1.0f;  // 0 for a soft attack, above 1 for a hard one
    float attackStep = 0.0f;   // of a soft one
    float ampDecayFactor = 1.0f;

    float driveGain = 1.0f;
    float clipGain = 1.0f;
    float clipMakeup = 1.0f;
    float overdriveThreshold = 0.0f;
    bool clips = false;  // instead of the overdrive

    float velocityToAmp = 0.0f;
    float velocityToFilter = 0.0f;
    float velocityToBoost = 0.0f;
    bool retriggers = false;
    float level = 0.0f;

private:
    void readOscillators(const kxDSP& values);
    void readBoost(const kxDSP& values);
    void readFilter(const kxDSP& values);
    void readAmplifier(const kxDSP& values);
    float decayFactor(float logOfRate) const;
};

}  // namespace Zel::H3M::Bassline
