#pragma once

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

// The coefficients of a trapezoidal state-variable filter.
struct SvfTuning {
    // A cutoff beyond the rate of the voice would make the filters that step twice a sample unstable.
    static constexpr float highestCyclesPerSample = 0.998f;

    // sine, cosine: of pi x cutoff / step rate. damping: 2 without resonance, 0 at self-oscillation.
    static SvfTuning fromAngle(float sine, float cosine, float damping) {
        const float sineOfDouble = 2.0f * sine * cosine, twoSineSquared = 2.0f * sine * sine;
        const float scale = 1.0f / (damping * sineOfDouble + 2.0f);
        return {sineOfDouble * scale, twoSineSquared * scale,
                -(twoSineSquared + damping * sineOfDouble) * scale};
    }
    // By polynomials for sine and cosine, up to half a cycle per step.
    static SvfTuning fromCutoff(float cyclesPerStep, float damping) {
        const float q = 4.0f * cyclesPerStep * cyclesPerStep;
        return fromAngle(cyclesPerStep * (3.1415927f - (1.2831855f - 0.14159274f * q) * q),
                         1.0f - (1.2146018f - 0.21460181f * q) * q, damping);
    }

    float cross = 0.0f;  // of the input to the band-pass, and of the band-pass to the low-pass
    float inputToLow = 0.0f;
    float bandDecay = 0.0f;  // negative
};

// Two poles of such a filter.
struct SvfStage {
    struct Output {
        float low, band;
    };

    Output step(float x, const SvfTuning& tuning) {
        const float input = x - lowState;
        const float bandChange = tuning.cross * input + tuning.bandDecay * bandState;
        const float lowChange = tuning.inputToLow * input + tuning.cross * bandState;
        const Output output{lowState + lowChange, bandState + bandChange};
        bandState += 2.0f * bandChange;
        lowState += 2.0f * lowChange;
        return output;
    }

    float bandState = 0.0f;
    float lowState = 0.0f;
};

// Saturates a filter's feedback: x itself while |x| + knee stays below 1, a parabola from there, and flat at
// 1 from 1 + knee on. gain: 1 / knee.
inline float softKnee(float x, float knee, float gain) {
    const auto huber = [](float z) {
        const float inside = std::min(std::abs(z), 1.0f);
        return inside * (2.0f * std::abs(z) - inside);
    };
    return (huber(x + knee) - huber(x - knee)) * (gain * 0.25f);
}

}  // namespace Zel::H3M
