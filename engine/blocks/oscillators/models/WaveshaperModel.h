#pragma once

#include "engine/blocks/oscillators/Blamp.h"
#include "engine/blocks/oscillators/models/OscillatorModel.h"

namespace Zel::H3M {

// A triangle shaped by two driven curves with a low-pass between them, mixed with a sine. High notes are
// shaped less, to limit aliasing.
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
    ControlTick clock{4};
    BlockSmoother table;           // 0 to below 4: which two shaping tables are mixed, and how
    BlockSmoother drive1, drive2;  // into the curves
    BlockSmoother mix;             // 0 sine, 1 shaped
    BlockSmoother skew;            // where the triangle turns, in cycles
    BlockSmoother filterCoefficient;
    float filtered = 0.0f;
};

}  // namespace Zel::H3M
