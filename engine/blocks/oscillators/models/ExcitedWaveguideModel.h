#pragma once

#include <cstdint>

#include "engine/blocks/oscillators/Blamp.h"
#include "engine/blocks/oscillators/models/DispersiveWaveguide.h"

namespace Zel::H3M {

// A string or tube that is struck with noise and a triangle, and then, if wanted, bowed or blown.
class ExcitedWaveguideModel final : public OscillatorModel {
public:
    void start(float newSampleRate, float startPhase) override;
    void update(const ModelSettings& settings) override;
    float tick(float frequency, float&, float&) override;

private:
    // What drives the waveguide.
    struct Exciter {
        TptLowpass filter;
        float noise = 0.0f;
        float triangle = 0.0f;

        float tick(float noiseIn, float triangleIn) {
            return filter.tick(noiseIn * noise + triangleIn * triangle);
        }
    };

    void updateControls(float noteIncrement);

    DispersiveWaveguide waveguide;
    Exciter strike;  // for one period
    Exciter sustain;
    BlampTriangle triangle;
    float triangleIncrement = lowestIncrement;
    BlockSmoother triangleRatio;
    float cutoffRatio = 1.0f;
    bool cutoffChanged = true;
    BlockSmoother dispersion;
    float smoothing = 1.0f;
    float sampleRate = 44100.0f;
    ControlTick clock{8};
    int32_t strikeLeft = 0;  // samples
    float strikeLevel = 0.0f;
};

}  // namespace Zel::H3M
