#pragma once

#include <cmath>

namespace Zel::H3M {

// How far an amount from 0 to 1 (0.5 is none) moves a destination. Small amounts are finer than large ones
// where the ear is sensitive.

// ln of the frequency ratio: an octave at either end.
inline float shapePitchAmount(float x) {
    return std::abs(x - 0.5f) * (x - 0.5f) * 2.7725887f;
}

// ln of the frequency ratio, up to 7.6, for a depth from -1 to 1.
inline float cutoffRangeOf(float depth) {
    return (std::copysign(depth * depth * depth * depth, depth) + depth) * 3.80045f;
}

inline float shapeCutoffAmount(float x) {
    return cutoffRangeOf(2.0f * x - 1.0f);
}

inline float shapeBipolarAmount(float x) {
    return 2.0f * x - 1.0f;
}

}  // namespace Zel::H3M
