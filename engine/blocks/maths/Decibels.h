#pragma once

#include <cmath>

namespace Zel::H3M {

inline float decibelsToGain(float decibels) {
    return std::pow(10.0f, 0.05f * decibels);
}

// A gain of 0 gives minus infinity.
inline float gainToDecibels(float gain) {
    return 20.0f * std::log10(gain);
}

}  // namespace Zel::H3M
