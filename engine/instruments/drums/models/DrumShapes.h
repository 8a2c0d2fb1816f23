#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>

// Curves that several drum models have. In all models `period` is the length of a sample in seconds, a decay
// is a factor for each sample, and phases are in cycles.
namespace Zel::H3M {

// Rises from 0 to 1 as the progress does, and arrives level.
inline float attackCurve(float progress) {
    return 1.0f - (1.0f - progress) * (1.0f - progress);
}

// A linear rise that ends at exactly 1.
struct DrumFadeIn {
    static DrumFadeIn over(float seconds, float period) {
        return seconds == 0.0f ? DrumFadeIn{1.0f, 0.0f} : DrumFadeIn{0.0f, 1.0f / (seconds / period)};
    }
    float next() { return value = std::min(value + increment, 1.0f); }

    float value = 1.0f, increment = 0.0f;
};

// A boost at the start of a hit that relaxes to 1.
struct DrumSpike {
    float next() {
        const float boost = value;
        value += (1.0f - value) * coefficient;
        return boost;
    }

    float value = 1.0f, coefficient = 1.0f;
    float compensation = 1.0f;  // for the level of the whole hit
};

// Approximates base to the power of exponent, for a positive base, from the bits of its floats.
inline float fastPow(float base, float exponent) {
    const auto bits = std::bit_cast<uint32_t>(base);
    const auto mantissa = std::bit_cast<float>((bits & 0x7FFFFF) | 0x3F000000);
    const float log2 =
        float(bits) * 0x1p-23f - 124.22552f - 1.4980303f * mantissa - 1.72588f / (mantissa + 0.35208872f);
    const float power = std::max(log2 * exponent, -126.0f);
    const float fraction = power - float(int32_t(power)) + (power < 0.0f ? 1.0f : 0.0f);
    return std::bit_cast<float>(int32_t(
        (power + 121.274055f + 27.728024f / (4.8425255f - fraction) - 1.4901291f * fraction) * 8388608.0f));
}

// The fall of a kick's pitch: the farther above its target, the faster.
struct KickSweep {
    float next(float hz, float targetHz) const {
        return hz > targetHz ? std::max(targetHz, hz - speed * fastPow(hz - targetHz, power)) : targetHz;
    }

    float speed = 0.0f, power = 1.0f;
};

// The level of a kick along its sweep: one gain above 375 Hz, another from 100 to 750 Hz, with soft edges.
struct KickContour {
    static constexpr float lowestHz = 60.0f;  // once a sweep has passed it, its level stays

    float frequencyGain(float hz) const {
        const float high = std::clamp(hz / 375.0f - 1.0f, 0.0f, 1.0f);
        const float edge = hz < 100.0f ? (hz - lowestHz) / 40.0f : 1.0f - (hz - 750.0f) / 375.0f;
        const float inBand = std::clamp(edge, 0.0f, 1.0f), middle = inBand * inBand;
        return (high * highGain + (1.0f - high)) * (middle * middleGain + (1.0f - middle));
    }
    float next(float hz) {
        lowReached |= hz < lowestHz;
        return lowReached ? 1.0f : frequencyGain(hz);
    }

    float highGain = 1.0f, middleGain = 1.0f;
    bool lowReached = false;
};

}  // namespace Zel::H3M
