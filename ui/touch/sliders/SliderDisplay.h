#pragma once

#include "ui/touch/values/TouchSliderTypes.h"

namespace Zel {

// How a slider's value becomes a text, and a typed number a value.
struct SliderDisplay {
    // The range of the slider's own values.
    struct Range {
        double minimum, maximum;
        bool operator==(const Range&) const = default;
    };

    double toDisplay(double value, Range range) const;
    double fromDisplay(double shown, Range range) const;

    juce::String textOf(double value, Range range) const;
    // Returns the value whose text shows this number: a level in dB, a rate or a display value.
    double valueFromDisplayText(double number, Range range) const;

    TouchSliderTypes::ScaleTypes scaleType = TouchSliderTypes::ScaleTypes::Linear;

    // For the linear scale. With the suffixes "L" and "R" it reads like a pan control: "12.00L", "C",
    // "7.50R".
    double minimum = 0.0, maximum = 1.0;
    juce::String negativeSuffix, zeroText, positiveSuffix;  // zeroText is the suffix of exactly 0
    bool showMinusSign = true;

private:
    juce::String linearTextOf(double shown) const;
};

}  // namespace Zel
