#pragma once

#include "engine/parameters/ContinuousTypes.h"

namespace Zel::H3M {

// The base of linear types whose text mixes words and numbers, such as "40% Soft". It reads such a text by
// searching for the values that show it, and any other text as a plain number.
class kxParameterTypeWorded : public kxParameterTypeFloat {
public:
    using kxParameterTypeFloat::kxParameterTypeFloat;

    float parseText(std::string_view text, float current) const override {
        constexpr int32_t steps = 3000;
        text = text.substr(0, text.find_last_not_of(' ') + 1);
        const auto shows = [&](int32_t step) {
            return std::string_view(formatValue(float(step) / steps)) == text;
        };
        int32_t first = 0;
        while (first <= steps && !shows(first)) ++first;
        if (first > steps) return kxParameterTypeFloat::parseText(text, current);
        int32_t last = first;
        while (last < steps && shows(last + 1)) ++last;
        return first == 0 ? 0.0f : last == steps ? 1.0f : 0.5f * float(first + last) / steps;
    }
};

}  // namespace Zel::H3M
