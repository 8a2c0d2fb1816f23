#pragma once

#include <cmath>

namespace Zel::H3M {

// The coefficient of an envelope follower, for knobs that are even in octaves: it moves by 63 % in
// e^-logSpeed seconds.
inline float envelopeSpeed(float logSpeed, float sampleRate) {
    return -std::expm1(-std::exp(logSpeed) / sampleRate);
}

}  // namespace Zel::H3M
