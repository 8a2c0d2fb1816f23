#pragma once

#include <cmath>
#include <cstdint>

namespace Zel::H3M {

// A linear ramp to a target. Its owner advances it, and sets a new target or stops when the frames are over.
struct LinearRamp {
    float value = 0.0f;
    float target = 0.0f;
    float step = 0.0f;  // per frame

    // To be at the target in this many frames; 0 frames jump there.
    void aim(float newTarget, int32_t frames) {
        target = newTarget;
        const float distance = target - value;
        if (frames > 0 &&
            std::fabs(distance) > 1e-7f) {  // snaps when close, so that a gain reaches exactly 0
            step = distance / float(frames);
        } else {
            value = target;
            step = 0.0f;
        }
    }
    void advance(int32_t frames) { value += step * float(frames); }
    // Counts from the end instead, so that rounding errors don't add up over a long ramp.
    void moveTo(int32_t framesBeforeTarget) { value = target - float(framesBeforeTarget) * step; }
    float at(int32_t frame) const { return value + step * float(frame); }
    bool isZero() const { return value == 0.0f && step == 0.0f; }
};

}  // namespace Zel::H3M
