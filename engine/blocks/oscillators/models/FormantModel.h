#pragma once

#include "engine/blocks/filters/DcBlocker.h"
#include "engine/blocks/oscillators/models/OscillatorModel.h"

namespace Zel::H3M {

// Sings on a vowel: short grains of a sine, two in each period of the note, at a formant that follows the
// note or stays where it is.
class FormantModel final : public OscillatorModel {
public:
    void start(float newSampleRate, float startPhase) override;
    void update(const ModelSettings& settings) override;
    float tick(float frequency, float&, float&) override;

private:
    // What shapes a grain.
    struct Colour {
        float period = 0.0f;   // 0 silences every second grain, 1 inverts it
        float carrier = 0.0f;  // where in its sine a grain begins, and how much of it stays above the middle
        float depth = 0.0f;    // of the period's effect
    };
    struct Grain;

    float sampleRate = 44100.0f;
    float parameterSmoothing = 1.0f;
    BlockSmoother ratio;           // formant to note
    BlockSmoother fixedIncrement;  // of a formant that stays
    BlockSmoother tracking;        // 0 stays, 1 follows
    BlockSmoother period, carrier, depth;
    float sweep = 1.0f;  // factor on the formant for each sample of a grain

    float notePhase = 0.0f;
    float grainPhase = 0.0f;
    float formantPhase = 0.0f;
    float formantIncrement = 0.0f;
    Colour previous;
    float pending = 0.0f;  // correction carried to the next sample
    DcBlocker dc;
    bool first = true;
};

}  // namespace Zel::H3M
