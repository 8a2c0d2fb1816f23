#pragma once

// How the position of a slider, from 0 to 1, relates to a gain, a rate or an angle.

namespace Zel {

namespace TouchGains {
inline constexpr float plus24dB = 15.848932f;
inline constexpr float plus6dB = 1.9952623f;
inline constexpr float plus3dB = 1.4125376f;
inline constexpr float minus3dB = 0.7079458f;  // also the position of 0 dB on a square law that ends at +6 dB
inline constexpr float minus6dB = 0.5011872f;
}  // namespace TouchGains

// Levels from here down are shown as silence.
inline constexpr float minusInfinityDecibels = -96.0f;

// -100 dB stands for a gain of 0, and nothing is below it.
float decibelsFromGain(float gain);
float gainFromDecibels(float decibels);

// The law of a mixer's fader: -70 dB at the bottom, 0 dB at 0.85, +6 dB at the top.
float faderPositionToGain(float position);
float faderPositionFromGain(float gain);

// From 0.02 Hz to 200 Hz, exponentially.
float positionToRate(float position);
float positionFromRate(float rateHz);

inline constexpr double knobArcDegrees = 312.0;

// In radians, clockwise from twelve o'clock.
struct KnobAngles {
    float start;
    float end;
};

// The arc that shows a value from 0 to 1. It grows from the left end, or from the top if it is bipolar.
KnobAngles knobValueToAngles(double value, double arcDegrees, bool bipolar);
// The value at an angle from the middle of the arc. Beyond an end, the value is that of the end.
double knobAngleToValue(double angleDegrees, double arcDegrees, double valuePositive, double valueNegative);

}  // namespace Zel
