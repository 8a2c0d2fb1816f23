#include "ui/binding/plugin/PluginNumericInputDisplayData.h"

#include <cmath>
#include <tuple>

#include "ui/binding/core/DisplayNumber.h"
#include "ui/binding/core/IndexMapping.h"

namespace Zel {

namespace {

// Walks from one end of the range towards the other, in fine steps, past texts such as "-Inf dB".
DisplayNumber firstFiniteNumber(const ElementInterface& parameter, ValueRange walk) {
    const double step = std::copysign(parameter.getIncrement(false), walk.span());
    for (unsigned index = 0, last = roundToIndex(walk.span() / step); index <= last; ++index) {
        const juce::String text = parameter.getTextForValue(walk.start + index * step);
        DisplayNumber shown = parseDisplayText(text).inBaseUnit();
        if (std::isfinite(shown.number)) return shown;
    }
    return {};
}

}  // namespace

PluginNumericInputDisplayData::PluginNumericInputDisplayData(const ElementInterface& parameter) {
    const ValueRange range = parameter.getValueRange();
    const DisplayNumber first = firstFiniteNumber(parameter, range);
    const DisplayNumber last = firstFiniteNumber(parameter, {range.end, range.start});
    std::tie(minimum, maximum) = std::minmax(first.number, last.number);
    numDecimalPlaces = std::max(first.decimals, last.decimals);
    unit = first.unit;

    // A step is measured at the bottom of the range. Where that fails, it is one of a decimal place.
    const auto numberAt = [&](double value) { return getValueForText(parameter.getTextForValue(value)); };
    const bool areEndsFinite = std::isfinite(numberAt(range.start)) && std::isfinite(numberAt(range.end));
    const auto stepFor = [&](double increment, int fallbackDecimals) {
        const double step = numberAt(increment) - first.number;
        return areEndsFinite && std::isfinite(step) && step != 0.0 ? step
                                                                   : 1.0 / std::pow(10.0, fallbackDecimals);
    };
    coarseIncrement = stepFor(parameter.getIncrement(true), numDecimalPlaces);
    fineIncrement = stepFor(parameter.getIncrement(false), numDecimalPlaces + 1);
}

double PluginNumericInputDisplayData::getValueForText(juce::String text) const {
    return parseDisplayText(text).inBaseUnit().number;
}

}  // namespace Zel
