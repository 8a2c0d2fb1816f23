#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Zel {

// The numbered colours of the editor. The greys among them are neutral until the first editor look sets the
// tint, so don't keep a palette colour in a global constant. Message thread.

// Indices run from 0 to 180; any other returns transparent black.
juce::Colour paletteColour(int index);

// A grey with the shared tint. The darker it is, the more saturated.
juce::Colour tintedGrey(float brightness, float alpha);

void setPaletteTint(float hue, float saturationFactor);

}  // namespace Zel
