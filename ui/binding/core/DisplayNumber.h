#pragma once

#include <juce_core/juce_core.h>

namespace Zel {

// The number that a text such as "12.5 ms" begins with. What a parameter shows and what a person types are
// read alike.
struct DisplayNumber {
    static DisplayNumber parse(const juce::String& text);

    // Times become milliseconds and frequencies hertz, so that they can be compared.
    DisplayNumber inBaseUnit() const;

    double number = 0.0;  // infinite for "-Inf dB"; negative at the left of a pan, as in "L 40"
    juce::String unit{};  // what follows the number, leading space included
    int decimals = 0;
};

}  // namespace Zel
