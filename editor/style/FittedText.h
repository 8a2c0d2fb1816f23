#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Zel {

// Replaces the middle of a text by "." so that it fits the width. Names often differ only in their ending.
juce::String shortenInTheMiddle(const juce::String& text, const juce::Font& font, int width);

// Draws text in the current font and colour, in as many lines as the area holds and without squeezing it.
// Left-aligned text that is too wide is shortened in the middle instead.
void drawFittedLabelText(juce::Graphics& g, const juce::String& text, juce::Rectangle<int> area,
                         juce::Justification justification);

}  // namespace Zel
