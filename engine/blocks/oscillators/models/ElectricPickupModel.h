#pragma once

#include "engine/blocks/oscillators/models/OscillatorModel.h"

namespace Zel::H3M {

// A tine that swings past a magnetic pickup: driven harder it comes closer and
// growls, and a second tine can modulate it.
class ElectricPickupModel final : public OscillatorModel {
public:
    void start(float newSampleRate, float startPhase) override;
    void update(const ModelSettings& settings) override;
    float tick(float frequency, float&, float&) override;

private:
    float sampleRate = 44100.0f;
    float smoothing = 1.0f;
    float dcCoefficient = 0.0f;
    ControlTick clock{4};
    float carrierPhase = 0.0f;    // -1 to 1 over a cycle, like the next
    float modulatorPhase = 0.0f;  // runs on from note to note
    float modulatorRatio = 1.0f;
    BlockSmoother drive;
    BlockSmoother modulation;
    // The pickup's curves, 1 / ((x + offset)^2 + width), for the tine and for its quadrature.
    BlockSmoother offset, width;
    BlockSmoother quadratureOffset, quadratureWidth;
    float gain = 0.0f;
    float quadratureGain = 0.0f;
    float dc = 0.0f;
};

}  // namespace Zel::H3M
