#pragma once

#include <algorithm>
#include <cstdint>

namespace Zel::H3M {

// A zone of keys or velocities that fades in and out at its ends, so that neighbouring sounds blend.
class FadedRange {
public:
    void setLow(int32_t value) { low = value; }
    void setHigh(int32_t value) { high = value; }
    // Width: values inside the zone that are not yet at full level.
    void setLowFade(int32_t width) { lowStep = 1.0f / float(width + 1); }
    void setHighFade(int32_t width) { highStep = 1.0f / float(width + 1); }

    float gainAt(int32_t value) const {
        if (value < low || value > high) return 0.0f;
        const float fromLow = float(value - low + 1) * lowStep;
        return fromLow < 1.0f ? fromLow : std::min(float(high - value + 1) * highStep, 1.0f);
    }

private:
    int32_t low = 0;
    int32_t high = 127;
    float lowStep = 1.0f;  // gain that each value adds from the end of the zone on
    float highStep = 1.0f;
};

}  // namespace Zel::H3M
