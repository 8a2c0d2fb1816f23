#pragma once

#include <cmath>

namespace Zel::H3M {

// What the knobs of the dynamics effects share; x is a parameter from 0 to 1.

// Coefficient of an envelope follower that reaches 63 % after the time.
inline float followerCoefficient(float seconds, float sampleRate) {
    return -std::expm1(-1.0f / (seconds * sampleRate));
}
// 6 us to 0.14 s, and at once at the bottom.
inline float attackFollower(float x, float sampleRate) {
    return x < 0.01f ? 1.0f : followerCoefficient(std::exp(10.0f * x - 12.0f), sampleRate);
}
// 11 ms to 9 s.
inline float releaseFollower(float x, float sampleRate) {
    return followerCoefficient(std::exp(6.7f * x - 4.5f), sampleRate);
}
// -20 to 20 dB.
inline float trimGain(float x) {
    return std::exp((x - 0.5f) * 4.60517f);
}

}  // namespace Zel::H3M
