#include "ui/binding/plugin/PluginNumericInputDisplayData.h"

#include <cmath>

#include "ui/binding/core/IndexMapping.h"

namespace Zel {

namespace {

struct DisplayText {
    double number;
    juce::String unit;
    int decimals;
};

DisplayText parseDisplayText(const juce::String& text) {
    const juce::String unit = text.removeCharacters("+-0123456789.");
    const int point = text.indexOfChar('.');
    const int numberEnd = unit.isEmpty() ? text.length() : text.indexOf(unit);
    return {text.getDoubleValue(), unit, point < 0 ? 0 : std::max(0, numberEnd - point - 1)};
}

// By how many powers of ten the second unit is larger than the first.
int unitExponent(const juce::String& smaller, const juce::String& larger) {
    const juce::String a = smaller.trim(), b = larger.trim();
    return (a == "ms" && b == "s") || (a == "Hz" && b == "kHz") ? 3 : 0;
}

// Walks from one end of the range towards the other, in fine steps, past texts such as "-Inf dB".
DisplayText firstFiniteText(const ElementInterface& parameter, ValueRange walk) {
    const double step = std::copysign(parameter.getIncrement(false), walk.span());
    for (unsigned index = 0, last = roundToIndex(walk.span() / step); index <= last; ++index) {
        DisplayText text = parseDisplayText(parameter.getTextForValue(walk.start + index * step));
        if (std::isfinite(text.number)) return text;
    }
    return {0.0, {}, 0};
}

}  // namespace

PluginNumericInputDisplayData::PluginNumericInputDisplayData(const ElementInterface& parameter) {
    const ValueRange range = parameter.getValueRange();
    const DisplayText lowest = firstFiniteText(parameter, range);
    const DisplayText highest = firstFiniteText(parameter, {range.end, range.start});
    const int exponent = unitExponent(lowest.unit, highest.unit);
    minimum = lowest.number;
    maximum = highest.number * std::pow(10.0, exponent);
    numDecimalPlaces = std::max(0, std::max(lowest.decimals, highest.decimals) - exponent);
    unit = lowest.unit;

    // A step is measured at the bottom of the range. Where that fails, it is one of a decimal place.
    const auto numberAt = [&](double value) { return getValueForText(parameter.getTextForValue(value)); };
    const bool areEndsFinite = std::isfinite(numberAt(range.start)) && std::isfinite(numberAt(range.end));
    const auto stepFor = [&](double increment, int fallbackDecimals) {
        const double step = numberAt(increment) - minimum;
        return areEndsFinite && std::isfinite(step) && step != 0.0 ? step
                                                                   : 1.0 / std::pow(10.0, fallbackDecimals);
    };
    coarseIncrement = stepFor(parameter.getIncrement(true), numDecimalPlaces);
    fineIncrement = stepFor(parameter.getIncrement(false), numDecimalPlaces + 1);
}

double PluginNumericInputDisplayData::getValueForText(juce::String text) const {
    const DisplayText typed = parseDisplayText(text);
    return typed.number * std::pow(10.0, unitExponent(unit, typed.unit));
}

}  // namespace Zel
