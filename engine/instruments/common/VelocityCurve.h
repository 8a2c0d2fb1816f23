#pragma once

#include <cstdint>

namespace Zel::H3M {

// From 0 to 1 over the MIDI velocities, between a straight line and a square.
constexpr float velocityCurve(uint8_t velocity) {
    const float x = 0.0048664f * float(velocity);
    return (x + 1.0f) * x;
}

// A factor that follows the velocity by a depth from 0 to 1, and is 1 at the highest.
constexpr float velocityFactor(float curve, float depth) {
    return depth * curve + 1.0f - depth;
}

}  // namespace Zel::H3M
