/*
 * Follows the peak level of the input and turns it into a gain that falls as the input gets
 * louder. Call prepare before setRelease, which needs the sample rate, and beginRun before the
 * calls of next for a run.
 */
#pragma once

#include <algorithm>
#include <cmath>

#include "engine/blocks/filters/OnePole.h"
#include "engine/blocks/maths/Decibels.h"
#include "engine/blocks/smoothing/BlockSmoother.h"

namespace Zel::H3M {

// Ducks a signal while the input plays.
class Ducker {
public:
    void prepare(float newSampleRate) {
        sampleRate = newSampleRate;
        attack = onePoleCoefficient(30.0f / sampleRate);
        level = 0.0f;
    }
    void settle() { snapSmoothers(amount, sensitivity); }

    // Audio.
    void setAmount(float x) { amount.set(x); }  // 0..1: how much a loud input takes away
    void setThreshold(float decibels) { sensitivity.set(decibelsToGain(-decibels)); }
    void setRelease(float seconds) { release = onePoleCoefficient(0.35f / (seconds * sampleRate)); }
    void beginRun(float smoothingSpeed) { beginSmoothers(smoothingSpeed, amount, sensitivity); }
    float next(float left, float right) {  // returns the gain
        const float input = std::max(std::fabs(left), std::fabs(right));
        level += (input - level) * (input > level ? attack : release);
        // At the threshold, level times sensitivity reaches 1 and ducking is complete: an amount
        // of 0.8 gives a gain of 0.2. At half that level the gain is 0.6.
        return 1.0f - amount.next() * std::min(level * sensitivity.next(), 1.0f);
    }

private:
    float sampleRate = 44100.0f;
    float attack = 0.0f, release = 0.0f;
    float level = 0.0f;  // of the input
    BlockSmoother amount, sensitivity;
};

}  // namespace Zel::H3M
