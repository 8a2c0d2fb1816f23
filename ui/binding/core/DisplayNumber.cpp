#include "ui/binding/core/DisplayNumber.h"

#include <cmath>

namespace Zel {

DisplayNumber parseDisplayText(const juce::String& text) {
    juce::String rest = text.trim();
    const bool isLeft = rest.startsWithIgnoreCase("L");
    if (isLeft || rest.startsWithIgnoreCase("R")) rest = rest.substring(1).trimStart();
    const juce::String digits = rest.initialSectionContainingOnly("+-0123456789.");

    DisplayNumber result{isLeft ? -rest.getDoubleValue() : rest.getDoubleValue()};
    if (!digits.containsAnyOf("0123456789")) return result;
    result.decimals = digits.fromFirstOccurrenceOf(".", false, false).length();
    // In "100:75" another number follows.
    if (rest[digits.length()] != ':') result.unit = rest.substring(digits.length());
    return result;
}

DisplayNumber DisplayNumber::inBaseUnit() const {
    struct Scale {
        const char *unit, *baseUnit;
        int exponent;
    };
    constexpr Scale scales[] = {{"us", "ms", -3}, {"s", "ms", 3}, {"kHz", "Hz", 3}, {"k", "Hz", 3}};
    for (const Scale& scale : scales)
        if (unit.trim().equalsIgnoreCase(scale.unit))
            return {number * std::pow(10.0, scale.exponent), unit.replace(scale.unit, scale.baseUnit, true),
                    std::max(0, decimals - scale.exponent)};
    return *this;
}

}  // namespace Zel
