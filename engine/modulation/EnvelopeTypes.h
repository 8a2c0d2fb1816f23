#pragma once

#include "engine/parameters/ContinuousTypes.h"

namespace Zel::H3M {

// The length of an envelope's stage in seconds: fine steps up to a hundredth of max
// in the middle, long times above it.
class H3EnvelopeTime : public kxParameterTypeFloat {
public:
    constexpr explicit H3EnvelopeTime(float max = 100.0f, const char* unit = "s")
        : kxParameterTypeFloat(0.0f, max, "%.2f", unit) {}
    ShortText formatValue(float x) const override;
    ShortText formatUnit(float x) const override;
    float parseText(std::string_view text, float current) const override;
    float toPlain(float x) const override;
    float toNormalised(float plain) const override;
};

// The same in sixteenth notes, for envelopes that follow the tempo.
class H3EnvelopeTimeSync : public H3EnvelopeTime {
public:
    constexpr explicit H3EnvelopeTimeSync(float max = 800.0f) : H3EnvelopeTime(max, "/16th") {}
    ShortText formatValue(float x) const override;
    ShortText formatUnit(float x) const override { return unit; }
    float parseText(std::string_view text, float current) const override {
        return kxParameterTypeFloat::parseText(text, current);
    }
};

}  // namespace Zel::H3M
