#pragma once

#include <algorithm>
#include <cmath>

#include "engine/core/Noise.h"

namespace Zel::H3M {

// The phase of an LFO, from -1 to 1, and the random values that its random shapes draw once per cycle.
struct LfoCycle {
    void setRate(float cyclesPerTick) { increment = 2.0f * std::min(cyclesPerTick, 0.5f); }
    bool isAtEnd() const { return phase >= 1.0f; }  // the next tick begins a cycle
    // Returns the phase of this tick.
    float tick(bool drawsRandom) {
        float now = phase;
        if (isAtEnd()) {
            now -= 2.0f;
            if (drawsRandom) drawRandom();
        }
        phase = now + increment;
        return now;
    }
    void drawRandom() {
        previousRandom = random;
        random = std::trunc(whiteNoiseUnipolar() * 32768.0f) / 32767.0f;
    }
    // Moves from the previous random value to the present one during the cycle.
    float smoothRandomAt(float now) const { return random + (previousRandom - random) * (1.0f - now) * 0.5f; }

    float phase = -1.0f;
    float increment = 0.0f;
    float random = 0.0f;  // 0 to 1
    float previousRandom = 0.0f;
};

}  // namespace Zel::H3M
