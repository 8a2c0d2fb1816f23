#include "engine/blocks/filters/Biquad.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

#include "engine/blocks/filters/FirstOrder.h"
#include "engine/blocks/filters/OnePole.h"

namespace Zel::H3M {

namespace {
float smoothingAt(float sampleRate) {
    constexpr float hertz = 10.0f;
    return 1.0f - onePoleCoefficient(hertz / sampleRate);
}

float limited(float hz, float sampleRate) {
    return std::min(hz, 0.499f * sampleRate);
}
}  // namespace

// In double precision: at low frequencies 1 - cosine rounds to 0 in a float.
struct Biquad::Angle {
    double cosine, sine, alpha;

    Angle(float hz, float q, float sampleRate) {
        const double w = 2.0 * std::numbers::pi * limited(hz, sampleRate) / sampleRate;
        cosine = std::cos(w);
        sine = std::sin(w);
        alpha = sine / (2.0 * q);
    }
};

void Biquad::setLowpass(float hz, float q, float gain, float sampleRate, bool reset) {
    const Angle w(hz, q, sampleRate);
    const double n = 1.0 / (1.0 + w.alpha);
    const double b1 = gain * (1.0 - w.cosine) * n;
    design(
        {float(b1 * 0.5), float(b1), float(b1 * 0.5), float(-2.0 * w.cosine * n), float((1.0 - w.alpha) * n)},
        sampleRate, reset);
}

void Biquad::setHighpass(float hz, float q, float gain, float sampleRate, bool reset) {
    const Angle w(hz, q, sampleRate);
    const double n = 1.0 / (1.0 + w.alpha);
    const double b1 = -gain * (1.0 + w.cosine) * n;
    design({float(b1 * -0.5), float(b1), float(b1 * -0.5), float(-2.0 * w.cosine * n),
            float((1.0 - w.alpha) * n)},
           sampleRate, reset);
}

void Biquad::setBandpass(float hz, float q, float gain, float sampleRate, bool reset) {
    const Angle w(hz, q, sampleRate);
    const double n = 1.0 / (1.0 + w.alpha);
    const double b0 = gain * w.alpha * n;
    design({float(b0), 0.0f, float(-b0), float(-2.0 * w.cosine * n), float((1.0 - w.alpha) * n)}, sampleRate,
           reset);
}

void Biquad::setPeak(float hz, float amplitude, float q, float gain, float sampleRate, bool reset) {
    const Angle w(hz, q, sampleRate);
    const double up = w.alpha * amplitude, down = w.alpha / amplitude;
    const double n = 1.0 / (1.0 + down);
    const double a1 = -2.0 * w.cosine * n;
    design({float(gain * (1.0 + up) * n), float(gain * a1), float(gain * (1.0 - up) * n), float(a1),
            float((1.0 - down) * n)},
           sampleRate, reset);
}

void Biquad::setLowShelf(float hz, float amplitude, float q, float gain, float sampleRate, bool reset) {
    const Angle w(hz, q, sampleRate);
    const double a = amplitude, c = w.cosine, t = w.sine * std::sqrt(a) / q;
    const double n = 1.0 / ((a + 1.0) + (a - 1.0) * c + t);
    const double g = gain * a * n;
    design({float(g * ((a + 1.0) - (a - 1.0) * c + t)), float(2.0 * g * ((a - 1.0) - (a + 1.0) * c)),
            float(g * ((a + 1.0) - (a - 1.0) * c - t)), float(-2.0 * ((a - 1.0) + (a + 1.0) * c) * n),
            float(((a + 1.0) + (a - 1.0) * c - t) * n)},
           sampleRate, reset);
}

void Biquad::setHighShelf(float hz, float amplitude, float q, float gain, float sampleRate, bool reset) {
    const Angle w(hz, q, sampleRate);
    const double a = amplitude, c = w.cosine, t = w.sine * std::sqrt(a) / q;
    const double n = 1.0 / ((a + 1.0) - (a - 1.0) * c + t);
    const double g = gain * a * n;
    design({float(g * ((a + 1.0) + (a - 1.0) * c + t)), float(-2.0 * g * ((a - 1.0) + (a + 1.0) * c)),
            float(g * ((a + 1.0) + (a - 1.0) * c - t)), float(2.0 * ((a - 1.0) - (a + 1.0) * c) * n),
            float(((a + 1.0) - (a - 1.0) * c - t) * n)},
           sampleRate, reset);
}

void Biquad::setFirstOrderLowpass(float hz, float sampleRate, bool reset) {
    const double pole = firstOrderPole(2.0 * limited(hz, sampleRate) / sampleRate, 0.0);
    const auto b = float((1.0 - pole) * 0.5);
    design({b, b, 0.0f, float(-pole), 0.0f}, sampleRate, reset);
}

void Biquad::setFirstOrderHighpass(float hz, float sampleRate, bool reset) {
    const double pole = firstOrderPole(2.0 * limited(hz, sampleRate) / sampleRate, 0.0);
    const auto b = float((1.0 + pole) * 0.5);
    design({b, -b, 0.0f, float(-pole), 0.0f}, sampleRate, reset);
}

void Biquad::setOnePoleLowpass(float hz, float sampleRate, bool reset) {
    highPass = false;
    setOnePole(hz, sampleRate, reset);
}

void Biquad::setOnePoleHighpass(float hz, float sampleRate, bool reset) {
    highPass = true;
    setOnePole(hz, sampleRate, reset);
}

void Biquad::setOnePole(float hz, float sampleRate, bool reset) {
    Coefficients coefficients = target;
    coefficients.b1 = onePoleCoefficient(limited(hz, sampleRate) / sampleRate);
    design(coefficients, sampleRate, reset);
}

void Biquad::design(const Coefficients& coefficients, float sampleRate, bool reset) {
    setTarget(coefficients);
    smoothing = smoothingAt(sampleRate);
    if (reset) snap();
}

// Smoothing continues from the current coefficients.
void Biquad::setTarget(const Coefficients& coefficients) {
    distance.b0 += target.b0 - coefficients.b0;
    distance.b1 += target.b1 - coefficients.b1;
    distance.b2 += target.b2 - coefficients.b2;
    distance.a1 += target.a1 - coefficients.a1;
    distance.a2 += target.a2 - coefficients.a2;
    target = coefficients;
}

void Biquad::prepare(float sampleRate) {
    smoothing = sampleRate > 0.0f ? smoothingAt(sampleRate) : 0.0f;
    snap();
}

void Biquad::copyFrom(const Biquad& source, bool reset) {
    setTarget(source.target);
    smoothing = source.smoothing;
    if (reset) snap();
}

void Biquad::snap() {
    distance = {};
    left = right = {};
}

void Biquad::blendToFlat(float amount) {
    Coefficients flatter = target;
    for (float* coefficient : {&flatter.b0, &flatter.b1, &flatter.a1}) {
        *coefficient = (1.0f - amount) * *coefficient + amount;
    }
    setTarget(flatter);
}

float Biquad::getMagnitude(float cyclesPerSample) const {
    const auto z1 = std::polar(1.0, -2.0 * std::numbers::pi * cyclesPerSample);
    const auto z2 = z1 * z1;
    const auto numerator = double(target.b0) + double(target.b1) * z1 + double(target.b2) * z2;
    const auto denominator = 1.0 + double(target.a1) * z1 + double(target.a2) * z2;
    return float(std::abs(numerator / denominator));
}

}  // namespace Zel::H3M
