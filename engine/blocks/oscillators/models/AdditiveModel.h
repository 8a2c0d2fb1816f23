#pragma once

#include "engine/blocks/oscillators/models/OscillatorModel.h"

namespace Zel::H3M {

// Eight partials of a series that can be stretched until it rings like metal, spread over the stereo field.
class AdditiveModel final : public OscillatorModel {
public:
    void start(float newSampleRate, float startPhase) override;
    void update(const ModelSettings& settings) override;
    float tick(float frequency, float& left, float& right) override;

private:
    static constexpr int partialCount = 8;

    void updatePartials(float noteIncrement);

    float phases[partialCount] = {};
    float amplitudes[partialCount] = {};
    float increments[partialCount] = {};
    float sampleRate = 44100.0f;
    ControlTick clock{8};
    float spacing = 1.0f;       // between partials, in harmonics
    float harmonicLock = 0.0f;  // 1 rounds it to whole harmonics
    int32_t lowestPartial = 0;
    float tilt = 1.0f;  // how fast the amplitudes fall
    float detuning = 0.0f;
    float glideCoefficient = 1.0f;
    bool first = true;
};

}  // namespace Zel::H3M
