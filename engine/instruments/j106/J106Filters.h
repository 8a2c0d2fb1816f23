#pragma once

#include <cmath>

#include "engine/blocks/filters/RcLowpass.h"
#include "engine/instruments/common/SvfStage.h"

namespace Zel::H3M::J106 {

// The low-pass of a voice: two state-variable stages with saturating feedback, stepped twice per sample.
class J106VoiceFilter {
public:
    void clear() {
        stages[0] = stages[1] = {};
        feedback = 0.0f;
    }

    // resonance: 0 to 0.735, where it oscillates.
    void tune(float cyclesPerSample, float resonance) {
        const float w = 1.5707964f * std::min(cyclesPerSample, SvfTuning::highestCyclesPerSample), w2 = w * w;
        const float sine =
            w * (1.0f - w2 * (1.0f / 6.0f) * (1.0f - w2 * (1.0f / 20.0f) * (1.0f - w2 * (1.0f / 42.0f))));
        const float cosine = 1.0f - w2 * 0.5f * (1.0f - w2 * (1.0f / 12.0f) * (1.0f - w2 * (1.0f / 30.0f)));
        tuning = SvfTuning::fromAngle(sine, cosine, 2.0f - 2.0f * resonance);
    }

    float process(float x, float knee, float kneeGain) {
        SvfStage::Output output{};
        for (int32_t step = 0; step < 2; ++step) {
            output =
                stages[1].step(stages[0].step(x + softKnee(feedback, knee, kneeGain), tuning).low, tuning);
            feedback = output.band;
        }
        return output.low;
    }

private:
    SvfTuning tuning;
    SvfStage stages[2];
    float feedback = 0.0f;
};

// The fixed colour of the output stage: a treble lift on the sum of the voices.
class J106ToneFilter {
public:
    void clear() { band = low = 0.0f; }
    bool isAtRest() const { return std::abs(band) < 1e-6f && std::abs(low) < 1e-6f; }

    float process(float x) {
        const float bandOutput = 0.19526215f * band + 0.2761424f * (x - low);
        const float lowOutput = 0.2761424f * band + low + 0.3905243f * (x - low);
        band = 2.0f * bandOutput - band;
        low = 2.0f * lowOutput - low;
        return 4.0f * x - 3.0f * bandOutput - 3.0f * lowOutput;
    }
    float processSilence() {
        const float output = process(0.0f);
        band = flushTiny(band);
        low = flushTiny(low);
        return output;
    }

private:
    float band = 0.0f;
    float low = 0.0f;
};

}  // namespace Zel::H3M::J106
