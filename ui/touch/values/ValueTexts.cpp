/*
 * Formats levels as text and reads numbers back. Each slider law first turns a position into a
 * gain, then passes through gainDecibelText to decibelText, which alone decides on sign, decimals
 * and silence.
 */
#include "ui/touch/values/ValueTexts.h"

#include "engine/util/Numbers.h"
#include "ui/touch/values/SliderLaws.h"

namespace Zel {

juce::String fixedText(double value, int decimals) {
    return H3M::formatFixed(value, decimals).c_str();
}

float leadingNumber(const juce::String& text) {
    // Text that doesn't parse gives 0, so callers can't tell it from a real zero.
    return H3M::parseDecimal(text.toRawUTF8()).value_or(0.0f);
}

juce::String decibelText(float decibels, bool twoDecimals) {
    // Values that would round to zero become zero, which avoids "-0.00dB".
    if (std::abs(decibels) < 0.005f) decibels = 0.0f;
    if (decibels <= minusInfinityDecibels) return "-INF dB";
    const int decimals = twoDecimals || std::abs(decibels) < 10.0f ? 2 : 1;
    return (decibels > 0.0f ? "+" : "") + fixedText(decibels, decimals) + "dB";
}

juce::String gainDecibelText(float gain, bool twoDecimals) {
    return decibelText(decibelsFromGain(gain), twoDecimals);
}

juce::String squareLawDecibelText(float position, bool twoDecimals) {
    return gainDecibelText(position * position, twoDecimals);
}

juce::String squareLawPlus6DecibelText(float position, bool twoDecimals) {
    return gainDecibelText(TouchGains::plus6dB * position * position, twoDecimals);
}

juce::String squareLawPlus24DecibelText(float position, bool twoDecimals) {
    // Squared again below, so the gain follows the fourth power: position 0.5 gives about -0.08
    // dB.
    const float square = position * position;
    return gainDecibelText(TouchGains::plus24dB * square * square, twoDecimals);
}

juce::String faderDecibelText(float position, bool twoDecimals) {
    return gainDecibelText(faderPositionToGain(position), twoDecimals);
}

}  // namespace Zel
