#include "engine/parameters/CurveTypes.h"

#include <algorithm>
#include <cmath>

#include "engine/util/Numbers.h"

namespace Zel::H3M {

// Variable curvature

kxParameterTypeVariableExp::kxParameterTypeVariableExp(float min, float max, float curvature,
                                                       const char* unit, const char* format)
    : kxParameterTypeFloat(min, max, format, unit),
      curvature(curvature),
      scale(curvature == 0.0f ? 0.0f : (max - min) / std::expm1(curvature)) {}

float kxParameterTypeVariableExp::toPlain(float x) const {
    return min + (curvature == 0.0f ? (max - min) * x : std::expm1(curvature * x) * scale);
}

float kxParameterTypeVariableExp::toNormalised(float plain) const {
    if (curvature == 0.0f) return (plain - min) / (max - min);
    const float exponential = (plain - min) / scale + 1.0f;
    return exponential > 0.0f ? std::log(exponential) / curvature : 0.0f;
}

float kxParameterTypeVariableExp::parseText(std::string_view text, float) const {
    const auto number = parseFloat(text);
    return number ? toNormalised(*number) : 0.0f;
}

float kxParameterTypeVariableExpPower::toPlain(float x) const {
    return kxParameterTypeVariableExp::toPlain(curvature == 0.0f ? x : std::pow(x, power));
}

float kxParameterTypeVariableExpPower::toNormalised(float plain) const {
    const float x = kxParameterTypeVariableExp::toNormalised(plain);
    return curvature == 0.0f ? x : std::pow(std::max(x, 0.0f), 1.0f / power);
}

// LFO rate

float kxParameterTypeLfoRate::toPlain(float x) const {
    const float t = x - 0.5f;
    return 1.0f + slope * t + (t > 0.0f ? cubic * t * t * t : 0.0f);
}

ShortText kxParameterTypeLfoRate::formatValue(float x) const {
    const float rate = toPlain(x);
    return formatFixed(rate, rate < 9.95f ? 2 : 1);
}

float kxParameterTypeLfoRate::toNormalised(float plain) const {
    if (plain < 1.0f) return std::max(0.0f, (plain - 1.0f) / slope + 0.5f);
    if (plain > max) return 1.0f;
    float t = 0.25f;
    for (int step = 0; step < 12; ++step)  // Newton's method; near 1 it needs them all
        t -= (cubic * t * t * t + slope * t + 1.0f - plain) / (3.0f * cubic * t * t + slope);
    return t + 0.5f;
}

// LFO rate modulation

namespace {

constexpr float ratios[] = {1.0f, 1.5f, 2.0f, 3.0f, 4.0f, 6.0f, 8.0f, 12.0f, 16.0f, 24.0f, 32.0f};
constexpr int32_t middle = 10;  // the step of ratio 1; those below it are the inverse ratios

int32_t ratioStep(float x) {
    return int32_t(std::clamp(x, 0.0f, 1.0f) * 20.9f);
}

float stepRatio(int32_t step) {
    return step < middle ? 1.0f / ratios[middle - step] : ratios[step - middle];
}

}  // namespace

float kxParameterTypeLFORateMod::toPlain(float x) const {
    return continuous ? std::exp2(10.0f * (x - 0.5f)) : stepRatio(ratioStep(x));
}

float kxParameterTypeLFORateMod::toNormalised(float plain) const {
    if (!(plain > 0.0f)) return 0.0f;
    if (continuous) return std::clamp(std::log2(plain) * 0.1f + 0.5f, 0.0f, 1.0f);
    int32_t nearest = 0;
    for (int32_t step = 1; step <= 2 * middle; ++step)
        if (std::abs(std::log(stepRatio(step) / plain)) < std::abs(std::log(stepRatio(nearest) / plain)))
            nearest = step;
    return (float(nearest) + 0.5f) / 20.9f;
}

ShortText kxParameterTypeLFORateMod::formatValue(float x) const {
    if (continuous) return formatNumber("%.2f %%", toPlain(x) * 100.0f);
    const int32_t step = ratioStep(x);
    if (step < middle) return formatNumber("1 / %.0f", ratios[middle - step]);
    return formatNumber("%.0f / 1", ratios[step - middle]);
}

float kxParameterTypeLFORateMod::parseText(std::string_view text, float current) const {
    const auto number = parseFloat(text);
    if (!number) return current;
    if (continuous) return toNormalised(*number * 0.01f);
    const size_t slash = text.find('/');
    return toNormalised(slash == text.npos ? *number
                                           : *number / parseFloat(text.substr(slash + 1)).value_or(1.0f));
}

// Curves without a closed-form inverse

namespace {

// Bisects until x is known to 0.00001.
template <class Curve>
float findOnCurve(const Curve& curve, float plain, bool rising) {
    float low = 0.0f, high = 1.0f;
    while (high - low > 0.00001f) {
        const float x = (low + high) * 0.5f;
        ((curve(x) < plain) == rising ? low : high) = x;
    }
    return (low + high) * 0.5f;
}

}  // namespace

float kxParameterTypeCustomFunc::toNormalised(float plain) const {
    return findOnCurve(function, clampPlain(plain), min < max);
}

float kxParameterTypeCustomMeasurements::toPlain(float x) const {
    if (!(x > 0.0f)) return points.front().y;
    for (size_t i = 1; i < points.size(); ++i) {
        const Point from = points[i - 1], to = points[i];
        if (to.x >= x) return from.y + (to.y - from.y) * (x - from.x) / (to.x - from.x);
    }
    return points.back().y;
}

float kxParameterTypeCustomMeasurements::toNormalised(float plain) const {
    return findOnCurve([this](float x) { return kxParameterTypeCustomMeasurements::toPlain(x); },
                       clampPlain(plain), min < max);
}

}  // namespace Zel::H3M
