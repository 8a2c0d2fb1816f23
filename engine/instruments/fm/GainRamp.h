#pragma once

#include <cmath>
#include <cstdint>

namespace Zel::H3M {

// A value on a straight way from one control tick to the next.
struct GainRamp {
    float value = 0.0f;
    float step = 0.0f;  // per frame

    // To be at the target in this many frames; 0 frames jump there.
    void aim(float target, int32_t frames) {
        const float way = target - value;
        if (frames > 0 && std::fabs(way) > 1e-7f) {  // nearly there is there: what is at 0 costs nothing
            step = way / float(frames);
        } else {
            value = target;
            step = 0.0f;
        }
    }
    void advance(int32_t frames) { value += step * float(frames); }
    float at(int32_t frame) const { return value + step * float(frame); }
    bool isZero() const { return value == 0.0f && step == 0.0f; }
};

}  // namespace Zel::H3M
