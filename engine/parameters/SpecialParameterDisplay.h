#pragma once

#include <algorithm>
#include <array>
#include <string_view>
#include <utility>

#include "engine/parameters/ContinuousTypes.h"

namespace Zel::H3M {

struct SpecialValue {
    float value;  // 0..1
    std::string_view text;
};

// Another type that shows words at a few exact values.
//
//     const SpecialParameterDisplay<kxParameterTypePercent, 2> poles{{{0, "2 Poles"}, {1, "4 Poles"}}};
template <class Type, size_t count>
class SpecialParameterDisplay : public Type {
public:
    template <class... Arguments>
    explicit SpecialParameterDisplay(const SpecialValue (&values)[count], Arguments&&... arguments)
        : Type(std::forward<Arguments>(arguments)...), specials(std::to_array(values)) {}

    ShortText formatValue(float x) const override {
        const auto special = std::ranges::find(specials, x, &SpecialValue::value);
        return special != specials.end() ? ShortText(special->text) : Type::formatValue(x);
    }
    ShortText formatText(float x) const override {
        const auto special = std::ranges::find(specials, x, &SpecialValue::value);
        return special != specials.end() ? ShortText(special->text) : Type::formatText(x);
    }
    float parseText(std::string_view text, float current) const override {
        const auto special = std::ranges::find(specials, text, &SpecialValue::text);
        return special != specials.end() ? special->value : Type::parseText(text, current);
    }

private:
    std::array<SpecialValue, count> specials;
};

}  // namespace Zel::H3M
