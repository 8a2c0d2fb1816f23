#pragma once

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

// A one-pole smoother that snaps to its target once 1 % of the distance is left, so that its owner can stop
// updating.
class SnappingSmoother {
public:
    explicit SnappingSmoother(float start) : value(start), target(start) {}

    void setSampleRate(float rate) { coefficient = 1.0f / (0.03f * rate); }  // a time constant of 30 ms
    void setTarget(float x) {
        if (x == target) return;
        target = x;
        // Far from 0 the last steps may be too small for a float.
        const float smallestStep = std::abs(std::nextafter(x, 2.0f * x) - x);
        threshold = std::max(2.0f * smallestStep, 0.01f * std::abs(target - value));
        settle();
    }
    void tick() {
        if (settled) return;
        value += (target - value) * coefficient;
        settle();
    }

    float getValue() const { return value; }
    bool isSettled() const { return settled; }

private:
    void settle() {
        settled = std::abs(target - value) <= threshold;
        if (settled) value = target;
    }

    float value;
    float target;
    float threshold = 0.0f;
    float coefficient = 1.0f / (0.03f * 44100.0f);
    bool settled = true;
};

}  // namespace Zel::H3M
