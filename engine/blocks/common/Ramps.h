#pragma once

#include <cstdint>

namespace Zel::H3M {

// A straight way to a target in a number of steps. The owner advances it.
struct LinearRamp {
    float current = 0.0f;
    float target = 0.0f;
    float increment = 0.0f;
    int32_t steps = 0;  // remaining

    void setTarget(float newTarget, int32_t newSteps) {
        target = newTarget;
        steps = newSteps;
        if (steps != 0) {
            increment = (target - current) / float(steps);
        } else {
            current = target;
            increment = 0.0f;
        }
    }
};

}  // namespace Zel::H3M
