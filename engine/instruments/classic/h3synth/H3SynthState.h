#pragma once

#include "engine/core/H3ProcessContext.h"
#include "engine/instruments/classic/BlockFollowers.h"
#include "engine/modulation/Envelope.h"
#include "engine/modulation/ModMatrix.h"
#include "engine/modulation/ModulatorParams.h"
#include "engine/patch/H3PatchSettings.h"

namespace Zel::H3M {

// What all voices of an H3Synth read. The instrument writes it, on the audio thread. Pitches and cutoffs are
// natural logarithms.
struct H3SynthState {
    enum Smoothed : size_t { Cutoff, FilterEnvelopeDepth, Level, Pan, ModWheel, Pressure, smoothedCount };

    static constexpr H3PatchSettings neutralSettings{};
    static constexpr int32_t noOneShot = 999;

    const H3ProcessContext* context = nullptr;
    const H3PatchSettings* patchSettings = &neutralSettings;  // until the patch has sent its own
    ModulatorParams* lfos[4] = {};                            // two of the patch, two of the instrument
    EnvelopeParams filterEnvelope;
    EnvelopeParams ampEnvelope;
    ModMatrix matrix;
    uint32_t routingChanges = 0;  // of the matrix and of the patch's LFO routings

    BlockFollowers<smoothedCount> smoothed;
    float detune = 0.0f;     // 0..1
    float pitchBase = 0.0f;  // an octave above key 60, in cycles per sample
    float pitchOffset = 0.0f;
    float pitchKeytrack = 1.0f;
    float glideCoefficient = 1.0f;  // per control update
    float resonance = 0.0f;
    float filterKeytrack = 1.0f;
    float filterVelocityDepth = 0.0f;
    float delay = 0.0f;  // 0..1, see H3EnvelopeTime
    bool delaySync = false;
    int32_t oneShotAbove = noOneShot;  // a key

    // Controllers that aren't smoothed.
    float bendWheel = 0.0f;  // -1..1
    float breath = 0.0f;
    float wheel3 = 0.0f;
    float foot = 0.0f;
    float sustain = 0.0f;
    float softPedal = 0.0f;
};

}  // namespace Zel::H3M
