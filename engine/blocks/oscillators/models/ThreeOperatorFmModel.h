#pragma once

#include <cstdint>

#include "engine/blocks/oscillators/models/OscillatorModel.h"

namespace Zel::H3M {

// A sine whose pitch is modulated by two others, with feedback to both. Their ratios rest on musical
// intervals between the ranges where they sweep.
class ThreeOperatorFmModel final : public OscillatorModel {
public:
    void start(float newSampleRate, float startPhase) override;
    void update(const ModelSettings& settings) override;
    float tick(float frequency, float&, float&) override;

private:
    struct Operator {
        uint32_t phase = 0;           // 2^32 to a cycle
        BlockSmoother index;          // how far it modulates, in cycles
        BlockSmoother ratio;          // to the note
        float fixedFrequency = 0.0f;  // Hz

        void advance(float frequency, float tracking, float sampleRate);
    };

    float sampleRate = 44100.0f;
    float parameterSmoothing = 1.0f;
    float feedbackSmoothing = 1.0f;
    uint32_t carrierPhase = 0;
    Operator a, b;
    BlockSmoother feedback;
    float feedbackMemory = 0.0f;
    float tracking = 0.0f;       // 0 the operators keep their frequencies, 1 they follow the note
    float depthForPitch = 1.0f;  // high notes are modulated less
};

}  // namespace Zel::H3M
