#pragma once

#include "engine/blocks/oscillators/Blamp.h"
#include "engine/blocks/oscillators/models/OscillatorModel.h"

namespace Zel::H3M {

// A triangle bent through two driven curves with a low-pass between them, mixed with a sine. High notes are
// bent less, so that they don't fold back.
class WaveshaperModel final : public OscillatorModel {
public:
    void start(float newSampleRate, float startPhase) override;
    void update(const ModelSettings& settings) override;
    float tick(float frequency, float&, float&) override;

private:
    BlampSkewTriangle skewed;
    BlampTriangle plain;
    float sampleRate = 44100.0f;
    float smoothing = 1.0f;
    ControlClock clock{4};
    SmoothedValue table;           // 0 to below 4: which two shaping tables are mixed, and how
    SmoothedValue drive1, drive2;  // into the curves
    SmoothedValue mix;             // 0 sine, 1 shaped
    SmoothedValue skew;            // where the triangle turns, in cycles
    SmoothedValue filterCoefficient;
    float filtered = 0.0f;
};

}  // namespace Zel::H3M
