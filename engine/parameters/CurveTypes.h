#pragma once

#include <algorithm>
#include <array>
#include <utility>

#include "engine/parameters/ContinuousTypes.h"

namespace Zel::H3M {

// Continuous types whose curve is more than a power or an exponential.

// An exponential with adjustable curvature: the larger the curvature, the finer towards min; 0 is linear.
// Typed numbers beyond max give more than 1.
class kxParameterTypeVariableExp : public kxParameterTypeFloat {
public:
    kxParameterTypeVariableExp(float min, float max, float curvature, const char* unit = nullptr,
                               const char* format = "%.2f");
    float parseText(std::string_view text, float current) const override;  // 0 without a number
    float toPlain(float x) const override;
    float toNormalised(float plain) const override;
    Kind getKind() const override { return Kind::Exp; }

protected:
    float curvature;
    float scale;  // of the exponential
};

// The same with a power of x inside the exponential.
class kxParameterTypeVariableExpPower : public kxParameterTypeVariableExp {
public:
    kxParameterTypeVariableExpPower(float min, float max, float curvature, float power,
                                    const char* unit = nullptr, const char* format = "%.2f")
        : kxParameterTypeVariableExp(min, max, curvature, unit, format), power(power) {}
    float toPlain(float x) const override;
    float toNormalised(float plain) const override;

private:
    float power;
};

// The speed of an LFO: 1 in the middle, linear down to min, steep up to max.
class kxParameterTypeLfoRate : public kxParameterTypeFloat {
public:
    constexpr kxParameterTypeLfoRate(float min, float max, const char* unit = "Hz")
        : kxParameterTypeFloat(min, max, "%.2f", unit),
          slope(2.0f * (1.0f - min)),
          cubic(8.0f * (max - (2.0f - min))) {}
    ShortText formatValue(float x) const override;
    float toPlain(float x) const override;
    float toNormalised(float plain) const override;

private:
    float slope;
    float cubic;  // of the upper half
};

// What a modulation source does to the speed of an LFO: 1/32 to 32 times, continuously or in musical ratios.
class kxParameterTypeLFORateMod : public kxParameterTypeFloat {
public:
    constexpr explicit kxParameterTypeLFORateMod(bool continuous)
        : kxParameterTypeFloat(0.0f, 1.0f), continuous(continuous) {}
    ShortText formatValue(float x) const override;
    float parseText(std::string_view text, float current) const override;
    float toPlain(float x) const override;
    float toNormalised(float plain) const override;

private:
    bool continuous;
};

// Any monotonic function of x.
class kxParameterTypeCustomFunc : public kxParameterTypeFloat {
public:
    using Function = float (*)(float x);
    explicit kxParameterTypeCustomFunc(Function function, const char* unit = nullptr,
                                       const char* format = "%.2f")
        : kxParameterTypeFloat(function(0.0f), function(1.0f), format, unit), function(function) {}
    float toPlain(float x) const override { return function(x); }
    float toNormalised(float plain) const override;

private:
    Function function;
};

// Linear interpolation between measured points, which are monotonic.
class kxParameterTypeCustomMeasurements : public kxParameterTypeFloat {
public:
    struct Point {
        float x, y;
    };
    // Points by ascending x; they outlive the type.
    constexpr explicit kxParameterTypeCustomMeasurements(std::span<const Point> points,
                                                         const char* unit = nullptr,
                                                         const char* format = "%.2f")
        : kxParameterTypeFloat(points.front().y, points.back().y, format, unit), points(points) {}
    float toPlain(float x) const override;
    float toNormalised(float plain) const override;

private:
    std::span<const Point> points;
};

// Another type read from a lookup table in steps of 1 %, for curves that the audio thread reads often.
template <class Type>
class kxParameterInterpolated : public Type {
public:
    template <class... Arguments>
    explicit kxParameterInterpolated(Arguments&&... arguments) : Type(std::forward<Arguments>(arguments)...) {
        for (size_t i = 0; i <= 100; ++i) table[i] = Type::toPlain(float(i) * 0.01f);
        table[101] = table[100];
    }
    float toPlain(float x) const override {
        const float position = x > 0.0f ? std::min(x, 1.0f) * 100.0f : 0.0f;
        const auto i = size_t(position);
        return table[i] + (table[i + 1] - table[i]) * (position - float(i));
    }
    // Inverts the straight line between the two entries that the exact curve points to.
    float toNormalised(float plain) const override {
        const float x = Type::toNormalised(plain);
        if (!(x > 0.0f && x < 1.0f)) return x;
        const auto i = size_t(x * 100.0f);
        const float rise = table[i + 1] - table[i];
        return rise == 0.0f ? x : std::clamp(0.01f * (float(i) + (plain - table[i]) / rise), 0.0f, 1.0f);
    }

private:
    std::array<float, 102> table;
};

}  // namespace Zel::H3M
