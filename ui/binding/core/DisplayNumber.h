#pragma once

#include <juce_core/juce_core.h>

namespace Zel {

// The number that a text such as "12.5 ms" begins with.
struct DisplayNumber {
    // Times become milliseconds and frequencies hertz, so that they can be compared.
    DisplayNumber inBaseUnit() const;

    double number = 0.0;  // infinite for "-Inf dB"; negative at the left of a pan, as in "L 40"
    juce::String unit{};  // what follows the number, leading space included
    int decimals = 0;
};

// Reads what a parameter shows and what a person types alike.
DisplayNumber parseDisplayText(const juce::String& text);

}  // namespace Zel
