/*
 * Converts between slider positions and gains, rates or knob angles. The fader law is a table of
 * gains, built on first use from a decibel curve in three sections; both directions search or
 * interpolate that same table, so they undo each other within rounding. The other laws are closed
 * formulas.
 */
#include "ui/touch/values/SliderLaws.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace Zel {

namespace {

constexpr float floorDecibels = -100.0f;
constexpr int faderSteps = 100;

// The sections meet without a jump: both neighbours give -18 dB at step 40 and -59.04 dB at step
// 4.
double faderDecibelsAt(int step) {
    if (step >= 40) return 0.4 * step - 34.0;
    if (step < 4) return -70.0 + 3.6 * step - 0.86 * step * (step - 1) / 3.0;
    const int below = 40 - step;
    return -18.0 - 0.42 * below - 0.02 * below * below;
}

// Gains between two entries are interpolated linearly.
const std::array<float, faderSteps + 1>& faderGains() {
    static const auto gains = [] {
        std::array<float, faderSteps + 1> table;
        for (int step = 0; step <= faderSteps; ++step)
            table[step] = float(std::pow(10.0, faderDecibelsAt(step) / 20.0));
        return table;
    }();
    return gains;
}

float radiansFromDegrees(double degrees) {
    return float(degrees * std::numbers::pi / 180.0);
}

}  // namespace

float decibelsFromGain(float gain) {
    return gain > 0.0f ? std::max(floorDecibels, 20.0f * std::log10(gain)) : floorDecibels;
}

float gainFromDecibels(float decibels) {
    // The floor maps to exactly 0, not to 0.00001.
    return decibels > floorDecibels ? std::pow(10.0f, decibels / 20.0f) : 0.0f;
}

float faderPositionToGain(float position) {
    const auto& gains = faderGains();
    // The negated test also sends NaN to the bottom.
    if (!(position > 0.0f)) return gains.front();
    if (position >= 1.0f) return gains.back();
    const float scaled = position * faderSteps;
    // The limit keeps step + 1 inside the table. Position 0.855 falls halfway between steps 85 and
    // 86.
    const int step = std::min(int(scaled), faderSteps - 1);
    return std::lerp(gains[step], gains[step + 1], scaled - float(step));
}

float faderPositionFromGain(float gain) {
    const auto& gains = faderGains();
    if (!(gain > gains.front())) return 0.0f;
    if (gain >= gains.back()) return 1.0f;
    // The gain is strictly between the end entries here, so step is 0 to 99 and both neighbours
    // exist.
    const auto step = std::ranges::upper_bound(gains, gain) - gains.begin() - 1;
    return (float(step) + (gain - gains[step]) / (gains[step + 1] - gains[step])) / faderSteps;
}

float positionToRate(float position) {
    return 200.0f * std::pow(10.0f, 4.0f * (position - 1.0f));
}

float positionFromRate(float rateHz) {
    // The result isn't clamped: 20 Hz gives 0.75, but a rate below 0.02 Hz gives a negative
    // position.
    return rateHz > 0.0f ? 1.0f + std::log10(rateHz / 200.0f) / 4.0f : 0.0f;
}

KnobAngles knobValueToAngles(double value, double arcDegrees, bool bipolar) {
    const double half = arcDegrees / 2.0;
    if (!bipolar)
        return {radiansFromDegrees(360.0 - half), radiansFromDegrees(360.0 - half + value * arcDegrees)};
    // With an arc of 312 degrees, 0.25 gives a turn of -78, so the arc runs from 282 to 360
    // degrees.
    const double turn = half * (2.0 * value - 1.0);
    return {radiansFromDegrees(360.0 + std::min(turn, 0.0)), radiansFromDegrees(360.0 + std::max(turn, 0.0))};
}

double knobAngleToValue(double angleDegrees, double arcDegrees, double valuePositive, double valueNegative) {
    const double half = arcDegrees / 2.0;
    if (angleDegrees > half) return valuePositive;
    if (angleDegrees < -half) return valueNegative;
    // With the same arc and end values of 1 and 0, 78 degrees gives 0.75.
    return valuePositive + (valueNegative - valuePositive) * (half - angleDegrees) / arcDegrees;
}

}  // namespace Zel
