#pragma once

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/blocks/smoothing/ControlTick.h"

namespace Zel::H3M {

// The crossover frequency, smoothed over some tens of milliseconds: a crossover that jumps can ring out a
// thousand times louder than the sound.
//
//     if (split.next()) crossover.setFrequency(split.get());  // for each sample
class GlidingSplit {
public:
    void prepare(float sampleRate) {
        tick.prepare(sampleRate);
        speed = -std::expm1(float(tick.getPeriod()) / (-0.02f * sampleRate));
    }
    void set(float shareOfNyquist) { target = std::log(std::clamp(shareOfNyquist, 0.0004f, 0.999f)); }
    bool snap() { return std::exchange(current, target) != target; }  // whether it was still on its way
    bool next() {                                                     // whether it has moved
        if (current == target || !tick.next()) return false;
        current += (target - current) * speed;
        if (std::fabs(target - current) < 0.001f) snap();
        return true;
    }
    float get() const { return std::exp(current); }

private:
    ControlTick tick;
    float speed = 1.0f;
    float current = 0.0f, target = 0.0f;  // natural logarithm of the frequency
};

}  // namespace Zel::H3M
