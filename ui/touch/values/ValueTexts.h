#pragma once

#include <juce_core/juce_core.h>

namespace Zel {

// Like printf's "%.2f", but the same in every locale.
juce::String fixedText(double value, int decimals);
// The number that the text starts with, or 0.
float leadingNumber(const juce::String& text);

// "+3.00dB", "-12.3dB", and "-INF dB" from -96 dB down. From 10 dB on there is one decimal unless two are
// asked for.
juce::String decibelText(float decibels, bool twoDecimals = false);
juce::String gainDecibelText(float gain, bool twoDecimals = false);

// The same for a slider position from 0 to 1, by each of the gain laws.
juce::String squareLawDecibelText(float position, bool twoDecimals = false);
juce::String squareLawPlus6DecibelText(float position, bool twoDecimals = false);
juce::String squareLawPlus24DecibelText(float position, bool twoDecimals = false);
juce::String faderDecibelText(float position, bool twoDecimals = false);

}  // namespace Zel
