#include "ui/touch/sliders/SliderDisplay.h"

#include "ui/touch/values/SliderLaws.h"
#include "ui/touch/values/ValueTexts.h"

namespace Zel {

namespace {

double mapBetweenRanges(double value, SliderDisplay::Range from, SliderDisplay::Range to) {
    if (from == to) return value;
    if (from.minimum == from.maximum) return to.maximum;
    return (value - from.minimum) / (from.maximum - from.minimum) * (to.maximum - to.minimum) + to.minimum;
}

}  // namespace

double SliderDisplay::toDisplay(double value, Range range) const {
    return mapBetweenRanges(value, range, {minimum, maximum});
}

double SliderDisplay::fromDisplay(double shown, Range range) const {
    return mapBetweenRanges(shown, {minimum, maximum}, range);
}

juce::String SliderDisplay::textOf(double value, Range range) const {
    using enum TouchSliderTypes::ScaleTypes;
    const auto position = float(value);
    // clang-format off
    switch (scaleType) {
        case SquareLaw:            return squareLawPlus6DecibelText(position);
        case SquareLaw24dB:        return squareLawPlus24DecibelText(position);
        case SquareLawAttenuating: return squareLawDecibelText(position);
        case Linear:               return linearTextOf(toDisplay(value, range));
        case LinearDecibels:       return gainDecibelText(position);
        case Fader:                return faderDecibelText(position);
        case Rate:                 return fixedText(positionToRate(position), 2) + " Hz";
        case Plain:                return juce::String(value);
    }
    // clang-format on
    return "?";
}

juce::String SliderDisplay::linearTextOf(double shown) const {
    if (shown < 0.0) return fixedText(showMinusSign ? shown : -shown, 2) + negativeSuffix;
    const juce::String& suffix = shown == 0.0 && zeroText.isNotEmpty() ? zeroText : positiveSuffix;
    if (shown == 0.0 && suffix == "R") return "C";
    return fixedText(std::abs(shown), 2) + suffix;
}

double SliderDisplay::valueFromDisplayText(double number, Range range) const {
    using enum TouchSliderTypes::ScaleTypes;
    const float gain = gainFromDecibels(float(number));
    // clang-format off
    switch (scaleType) {
        case SquareLaw:            return std::sqrt(gain / TouchGains::plus6dB);
        case SquareLaw24dB:        return std::pow(gain / TouchGains::plus24dB, 0.25f);
        case SquareLawAttenuating: return std::sqrt(gain);
        case Linear:               return fromDisplay(number, range);
        case LinearDecibels:       return gain;
        case Fader:                return faderPositionFromGain(gain);
        case Rate:                 return positionFromRate(float(number));
        case Plain:                return number;
    }
    // clang-format on
    return 0.0;
}

}  // namespace Zel
