#pragma once

#include <cstdint>

#include "engine/blocks/oscillators/models/AdditiveModel.h"
#include "engine/blocks/oscillators/models/DrawbarOrganModel.h"
#include "engine/blocks/oscillators/models/ElectricPickupModel.h"
#include "engine/blocks/oscillators/models/ExcitedWaveguideModel.h"
#include "engine/blocks/oscillators/models/FeedbackModel.h"
#include "engine/blocks/oscillators/models/FormantModel.h"
#include "engine/blocks/oscillators/models/PolyOscillatorModel.h"
#include "engine/blocks/oscillators/models/ThreeOperatorFmModel.h"
#include "engine/blocks/oscillators/models/TunedNoiseModel.h"
#include "engine/blocks/oscillators/models/WaveshaperModel.h"

namespace Zel::H3M {

// The eleven sound generators that an analogue oscillator can play, one at a time. Each keeps its state while
// another one plays. With its delay lines a bank takes about 40 KB: too much for a voice, so an instrument
// allocates one for each oscillator of each voice when it is built.
class OscillatorModelBank {
public:
    enum Model : int32_t {
        Waveshaper,
        ThreeOperatorFm,
        Formant,
        PolySaw,
        PolySquare,
        Physical,
        Electric,
        Feedback,
        Additive,
        Organ,
        TunedNoise,
    };
    static constexpr int32_t modelCount = TunedNoise + 1;

    OscillatorModelBank() = default;
    OscillatorModelBank(const OscillatorModelBank&) = delete;
    OscillatorModelBank& operator=(const OscillatorModelBank&) = delete;

    // Starts a note with a model; an unknown number changes nothing.
    void select(float sampleRate, int32_t model, float startPhase);
    void update(const ModelSettings& settings) { selected->update(settings); }
    float tick(float frequency, float& left, float& right) { return selected->tick(frequency, left, right); }

private:
    OscillatorModel* find(int32_t model);

    ExcitedWaveguideModel physical;
    ThreeOperatorFmModel threeOperatorFm;
    FormantModel formant;
    PolyOscillatorModel poly;
    WaveshaperModel waveshaper;
    ElectricPickupModel electric;
    FeedbackModel feedback;
    AdditiveModel additive;
    DrawbarOrganModel organ;
    TunedNoiseModel tunedNoise;
    OscillatorModel* selected = &waveshaper;
};

}  // namespace Zel::H3M
