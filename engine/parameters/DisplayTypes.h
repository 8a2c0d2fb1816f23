#pragma once

#include "engine/parameters/ContinuousTypes.h"

namespace Zel::H3M {

// Types that are linear from 0 to 1 and differ only in their texts.

// The share of two modulation sources: "70:30".
class kxParameterTypeModSourceMix : public kxParameterTypeFloat {
public:
    constexpr kxParameterTypeModSourceMix() : kxParameterTypeFloat(0.0f, 100.0f) {}
    ShortText formatValue(float x) const override;
    float parseText(std::string_view text, float current) const override;
};

// The lengths of a left and a right delay: "100:75".
class kxParameterTypeDelayRatio : public kxParameterTypeFloat {
public:
    constexpr kxParameterTypeDelayRatio() : kxParameterTypeFloat(0.0f, 100.0f) {}
    ShortText formatValue(float x) const override;
    float parseText(std::string_view text, float current) const override;
};

// A blend from one style to another, with both full in the middle: "A:100% B:50%".
class kxParameterTypeStyleMix : public kxParameterTypeFloat {
public:
    constexpr kxParameterTypeStyleMix(const char* first, const char* second)
        : kxParameterTypeFloat(0.0f, 100.0f), first(first), second(second) {}
    ShortText formatValue(float x) const override;
    float parseText(std::string_view text, float current) const override;  // or a plain number, 0 to 100

private:
    const char* first;
    const char* second;
};

// An LFO that fades in (above the middle) or out (below it), up to 20 s.
class kxParameterTypeTorvelLFOFade : public kxParameterTypeFloat {
public:
    constexpr kxParameterTypeTorvelLFOFade() : kxParameterTypeFloat(0.0f, 1.0f) {}
    ShortText formatValue(float x) const override;
    float parseText(std::string_view text, float current) const override;
};

}  // namespace Zel::H3M
