#pragma once

#include "engine/core/kxDSP.h"
#include "engine/instruments/drums/DrumParameters.h"
#include "engine/instruments/drums/models/Kick9Model.h"
#include "engine/instruments/drums/models/KickModel.h"
#include "engine/instruments/drums/models/ModalModel.h"
#include "engine/instruments/drums/models/NoiseGrainModel.h"
#include "engine/instruments/drums/models/SampleLayerModel.h"
#include "engine/instruments/drums/models/ThreeToneModel.h"

namespace Zel::H3M {

// The drum synthesizer's parameters in the units of its models. A voice copies what it needs when it starts.
struct DrumSettings {
    // How the level of a module falls.
    struct Envelope {
        float holdSeconds = 0.0f;
        float decay = 1.0f;       // after the hold
        float holdDecay = 1.0f;   // during it; sample layers only
        float linearStep = 0.0f;  // taken off in each sample of the decay; sample layers and MRm only
    };

    // Converts the present values of the instrument. Only the modules that are on are filled in.
    void update(const kxDSP& instrument, float sampleRate);

    int32_t voiceCost() const;
    bool isPitched() const;
    bool isRepeatable() const;  // two hits of one pitch sound the same

    float period = 1.0f / 44100.0f;  // of a sample, in seconds
    float volumeGain = 0.0f, veloAmount = 0.0f;
    float glideCoefficient = 1.0f;
    float releaseFactor = 0.0f;
    float tailFactor = 0.0f;  // ends what is hardly heard any more

    bool isOn[Drum::moduleCount] = {};
    Envelope envelopes[Drum::moduleCount];
    KickParams kick = {};
    Kick9Params kick9 = {};
    ModalParams modal[2] = {};
    NoiseGrainParams grain[2] = {};
    int32_t noiseGroups[2] = {};
    SampleLayerParams layer[3] = {};
    int32_t cymbals[3] = {};
    ThreeToneParams tones = {};
};

}  // namespace Zel::H3M
