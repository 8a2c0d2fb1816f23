#pragma once

#include <optional>

#include "engine/parameters/kxParameterType.h"

namespace Zel::H3M {

// Continuous types. Their plain numbers go from min at 0 to max at 1, falling where min is the larger one.
// Formats are printf's, and a format may hold the unit itself.

// Linear: x = 0.5 is halfway. Other types need only their curve: toPlain and its inverse.
class kxParameterTypeFloat : public kxParameterType {
public:
    constexpr kxParameterTypeFloat(float min, float max, const char* format = "%.2f",
                                   const char* unit = nullptr)
        : kxParameterType(format, unit), min(min), max(max) {}

    ShortText formatValue(float x) const override;
    float parseText(std::string_view text, float current) const override;
    float toPlain(float x) const override { return min + (max - min) * x; }
    float nudge(float x, int32_t clicks, int32_t mode) const override;
    Kind getKind() const override { return Kind::Float; }

    // The x of a plain number; one outside the range may give an x outside 0 to 1.
    virtual float toNormalised(float plain) const;

protected:
    float clampPlain(float plain) const;

    float min;
    float max;
};

class kxParameterTypePercent : public kxParameterTypeFloat {
public:
    constexpr kxParameterTypePercent(float min = 0.0f, float max = 100.0f, const char* format = "%.0f",
                                     const char* unit = "%")
        : kxParameterTypeFloat(min, max, format, unit) {}
    Kind getKind() const override { return Kind::Percent; }
};

class kxParameterTypeBiPercent : public kxParameterTypeFloat {
public:
    constexpr kxParameterTypeBiPercent(float min = -100.0f, float max = 100.0f, const char* format = "%+.0f",
                                       const char* unit = "%")
        : kxParameterTypeFloat(min, max, format, unit) {}
    Kind getKind() const override { return Kind::BiPercent; }
};

// Gain of an equaliser band: as many decibels down as up.
class kxParameterTypeCutBoost : public kxParameterTypeFloat {
public:
    constexpr explicit kxParameterTypeCutBoost(float range = 12.0f)
        : kxParameterTypeFloat(-range, range, "%+.1f", "dB") {
        setFlag(0);
    }
    Kind getKind() const override { return Kind::CutBoost; }
};

// Finer towards min.
class kxParameterTypeSquared : public kxParameterTypeFloat {
public:
    using kxParameterTypeFloat::kxParameterTypeFloat;
    float toPlain(float x) const override { return min + (max - min) * x * x; }
    float toNormalised(float plain) const override;
    Kind getKind() const override { return Kind::Squared; }
};

// From -max to max, finer around 0 in the middle.
class kxParameterTypeBiSquared : public kxParameterTypeFloat {
public:
    using kxParameterTypeFloat::kxParameterTypeFloat;
    float toPlain(float x) const override;
    float toNormalised(float plain) const override;
    Kind getKind() const override { return Kind::BiSquared; }
};

// Finer towards min by any exponent.
class kxParameterTypePower : public kxParameterTypeFloat {
public:
    constexpr kxParameterTypePower(float min, float max, float exponent, const char* format = "%.2f",
                                   const char* unit = nullptr)
        : kxParameterTypeFloat(min, max, format, unit), exponent(exponent) {}
    float toPlain(float x) const override;
    float toNormalised(float plain) const override;
    Kind getKind() const override { return Kind::Power; }

private:
    float exponent;
};

// Exponential: equal ratios for equal distances, as frequencies need; min is above 0. Without a format it
// shows three digits and puts "k" or "m" before the unit. Typed text may carry such a letter:
// "1.5k", "1k5" and "1500" are the same.
class kxParameterTypeExp : public kxParameterTypeFloat {
public:
    kxParameterTypeExp(float min, float max, const char* unit = nullptr, const char* format = nullptr);
    ShortText formatValue(float x) const override;
    ShortText formatUnit(float x) const override;
    float parseText(std::string_view text, float current) const override;
    float toPlain(float x) const override;
    float toNormalised(float plain) const override;
    Kind getKind() const override { return Kind::Exp; }

private:
    float ratioLog;  // ln(max / min)
};

// A time, shown in milliseconds below 1 s. With min 0 it starts linearly before it rises exponentially.
class kxParameterTypeSec : public kxParameterTypeFloat {
public:
    kxParameterTypeSec(float min, float max);
    ShortText formatValue(float x) const override;
    ShortText formatUnit(float x) const override;
    float parseText(std::string_view text, float current) const override;
    float toPlain(float x) const override;
    float toNormalised(float plain) const override;
    Kind getKind() const override { return Kind::Sec; }

private:
    float ratioLog;
    float slope = 0.0f;  // of the linear start; 0 when there is none
};

// Reads a time in seconds, or in milliseconds when the text has an "m": "250 ms" is 0.25.
std::optional<float> parseSeconds(std::string_view text);

// Resonance, shown as the Q of evenly spaced bandwidths; the plain number is linear.
class kxParameterTypeQ : public kxParameterTypeFloat {
public:
    constexpr kxParameterTypeQ() : kxParameterTypeFloat(0.5f, 10.0f) {}
    ShortText formatValue(float x) const override;
    float parseText(std::string_view text, float current) const override;
};

// A level from silence to max decibels; x is the square root of the gain below max.
class kxParameterTypedB : public kxParameterTypeFloat {
public:
    constexpr explicit kxParameterTypedB(float max = 0.0f)
        : kxParameterTypeFloat(-100.0f, max, "%+.1f", "dB") {
        setFlag(0);
    }
    ShortText formatValue(float x) const override;
    float toPlain(float x) const override;
    float toNormalised(float plain) const override;
    Kind getKind() const override { return Kind::Decibel; }
};

// A level whose x is the gain below max itself.
class kxParameterTypeLin_dB : public kxParameterTypedB {
public:
    using kxParameterTypedB::kxParameterTypedB;
    float toPlain(float x) const override;
    float toNormalised(float plain) const override;
};

// Stereo position: "L 100", "<C>", "R 50".
class kxParameterTypePan : public kxParameterTypeFloat {
public:
    constexpr explicit kxParameterTypePan(float max = 200.0f) : kxParameterTypeFloat(0.0f, max, "LCR") {}
    ShortText formatValue(float x) const override;
    float parseText(std::string_view text, float current) const override;
    Kind getKind() const override { return Kind::Pan; }
};

}  // namespace Zel::H3M
