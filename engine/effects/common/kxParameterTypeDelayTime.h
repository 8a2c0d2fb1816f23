#pragma once

#include "engine/parameters/ContinuousTypes.h"

namespace Zel::H3M {

// The time of an echo, in milliseconds and finer towards the short ones: "250.0 ms", "1.50 s". Typed numbers
// without a unit are seconds, or milliseconds when they are too large for that.
class kxParameterTypeDelayTime : public kxParameterTypeSquared {
public:
    constexpr explicit kxParameterTypeDelayTime(float min = 1.0f, float max = 4000.0f)
        : kxParameterTypeSquared(min, max, "%.1f", "ms") {}

    ShortText formatValue(float x) const override;
    ShortText formatUnit(float x) const override;
    float parseText(std::string_view text, float current) const override;

private:
    bool isInSeconds(float x) const { return toPlain(x) >= 999.5f; }
};

}  // namespace Zel::H3M
