/*
 * Designs the peaking filter into target, which process then approaches in equal steps. Unchanged
 * settings keep the old target, so the steps become 0.
 */
#include "engine/blocks/filters/SteppedPeakFilter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Zel::H3M {

void SteppedPeakFilter::design(float cyclesPerSample, float gain) {
    if (cyclesPerSample == designedFrequency && gain == designedGain) return;
    designedFrequency = cyclesPerSample;
    designedGain = gain;
    constexpr double q = 5.0;
    const double angle = 2.0 * std::numbers::pi * std::min(cyclesPerSample, 0.49f);
    const double alpha = std::sin(angle) / (2.0 * q), root = std::sqrt(double(gain));
    // Divides by a0. At the centre the gain is alpha root over alpha / root, which is the gain
    // asked for.
    const double scale = 1.0 / (1.0 + alpha / root);
    target.b0b2 = Double2{1.0 + alpha * root, 1.0 - alpha * root} * scale;
    target.a1a2 = Double2{-2.0 * std::cos(angle), 1.0 - alpha / root} * scale;
}

void SteppedPeakFilter::jumpTo(float cyclesPerSample, float gain) {
    design(cyclesPerSample, gain);
    current = target;
    stepsLeft = 0;
}

// Call it only when isDue: earlier, the coefficients would jump to the old target.
void SteppedPeakFilter::moveTo(float cyclesPerSample, float gain) {
    current = target;  // where the last steps have led, without their rounding errors
    design(cyclesPerSample, gain);
    step = {(target.b0b2 - current.b0b2) / stepCount, (target.a1a2 - current.a1a2) / stepCount};
    stepsLeft = stepCount;
}

}  // namespace Zel::H3M
