#pragma once

#include "engine/parameters/ContinuousTypes.h"

namespace Zel::H3M {

// Ratio of a compressor or an expander, 1 to 100: "4.0:1" or "1:4.0". It rises faster towards the top.
class kxParameterTypeRatio : public kxParameterTypeFloat {
public:
    // The second format is that of high ratios.
    constexpr explicit kxParameterTypeRatio(const char* format, const char* highFormat)
        : kxParameterTypeFloat(1.0f, 100.0f, format), highFormat(highFormat) {}

    ShortText formatValue(float x) const override;
    float parseText(std::string_view text, float current) const override;

private:
    const char* highFormat;
};

}  // namespace Zel::H3M
