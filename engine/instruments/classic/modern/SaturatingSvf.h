#pragma once

#include "engine/instruments/common/SvfStage.h"

namespace Zel::H3M {

// A state-variable filter whose resonance saturates. It morphs from low-pass over notch to high-pass, and
// from there to band-pass. One channel. Audio thread.
class SaturatingSvf {
public:
    // All but the cutoff go from 0 to 1.
    void setup(float cyclesPerSample, float resonance, float newMode, float newBandAmount) {
        damping = 2.0f - 2.0f * resonance;
        tuning = SvfTuning::fromCutoff(cyclesPerSample, damping);
        mode = newMode;
        bandAmount = newBandAmount;
    }
    void setStates(float value) { stage = {value, value}; }

    float process(float x) {
        const auto [low, band] = stage.step(x, tuning);
        const float square = stage.bandState * stage.bandState;
        stage.bandState *= ((square + 70.0f) * square + 600.0f) /
                           (((square / 24.0f + 11.0f) * square + 270.0f) * square + 600.0f);  // close to tanh
        const float morph =
            (2.0f - std::abs(2.0f * mode - 1.0f)) * (low + (x - band * damping - 2.0f * low) * mode);
        return (band - morph) * bandAmount + morph;
    }

private:
    SvfStage stage;
    SvfTuning tuning;
    float damping = 2.0f;
    float mode = 0.0f;
    float bandAmount = 0.0f;
};

}  // namespace Zel::H3M
