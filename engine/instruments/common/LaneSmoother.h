#pragma once

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

// One-pole smoothing of four values of a voice, whose targets are set at the control rate.
class LaneSmoother {
public:
    // Before aim, for filter knobs: a lane follows a jump of its knob across the whole range at full speed,
    // and a turn at a hundredth of it.
    void adaptSpeed(Float4 knobs) {
        const Float4 jump = target - knobs, square = jump * jump;
        speed = (square * square + 0.01f) * 0.990099f;
    }
    void aim(Float4 newTarget) {
        target = newTarget;
        const Float4 distance = target - current;
        current = ((distance < 1e-6f) & (distance > -1e-6f)) ? target : current;
    }
    void jumpToTarget() { current = target; }

    // share: of the distance, at full speed.
    Float4 next(float share) { return current += (target - current) * (speed * share); }

private:
    Float4 current{};
    Float4 target{};
    Float4 speed = broadcast(1.0f);
};

}  // namespace Zel::H3M
