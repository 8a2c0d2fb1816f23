#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

// The coefficients of a trapezoidal state-variable filter. Value is a float, or a Float4 for four filters.
template <class Value>
struct BasicSvfTuning {
    // A cutoff beyond the rate of the voice would make the filters that step twice a sample unstable.
    static constexpr float highestCyclesPerSample = 0.998f;

    // sine, cosine: of pi x cutoff / step rate. damping: 2 without resonance, 0 at self-oscillation.
    static BasicSvfTuning fromAngle(Value sine, Value cosine, Value damping) {
        const Value sineOfDouble = 2.0f * sine * cosine, twoSineSquared = 2.0f * sine * sine;
        const Value scale = 1.0f / (damping * sineOfDouble + 2.0f);
        return {sineOfDouble * scale, twoSineSquared * scale,
                -(twoSineSquared + damping * sineOfDouble) * scale};
    }
    // By polynomials for sine and cosine, up to half a cycle per step.
    static BasicSvfTuning fromCutoff(Value cyclesPerStep, Value damping) {
        const Value q = 4.0f * cyclesPerStep * cyclesPerStep;
        return fromAngle(cyclesPerStep * (3.1415927f - (1.2831855f - 0.14159274f * q) * q),
                         1.0f - (1.2146018f - 0.21460181f * q) * q, damping);
    }

    Value cross{};  // of the input to the band-pass, and of the band-pass to the low-pass
    Value inputToLow{};
    Value bandDecay{};  // negative
};
using SvfTuning = BasicSvfTuning<float>;

// Two poles of such a filter.
template <class Value>
struct BasicSvfStage {
    struct Output {
        Value low, band;
    };

    Output step(Value x, const BasicSvfTuning<Value>& tuning) {
        const Value input = x - lowState;
        const Value bandChange = tuning.cross * input + tuning.bandDecay * bandState;
        const Value lowChange = tuning.inputToLow * input + tuning.cross * bandState;
        const Output output{lowState + lowChange, bandState + bandChange};
        bandState += 2.0f * bandChange;
        lowState += 2.0f * lowChange;
        return output;
    }

    Value bandState{};
    Value lowState{};
};
using SvfStage = BasicSvfStage<float>;

// Huber's loss, doubled: a parabola from -1 to 1, and straight beyond.
inline float huber(float x) {
    const float inside = std::min(std::abs(x), 1.0f);
    return inside * (2.0f * std::abs(x) - inside);
}
inline Float4 huber(Float4 x) {
    using Int4 = int32_t __attribute__((vector_size(16)));
    const Float4 magnitude = Float4(Int4(x) & 0x7FFFFFFF), inside = atMost(magnitude, 1.0f);
    return inside * (2.0f * magnitude - inside);
}

// Saturates a filter's feedback: x itself while |x| + knee stays below 1, a parabola from there, and flat at
// 1 from 1 + knee on. gain: 1 / knee.
template <class Value>
Value softKnee(Value x, float knee, float gain) {
    return (huber(x + knee) - huber(x - knee)) * (gain * 0.25f);
}

}  // namespace Zel::H3M
