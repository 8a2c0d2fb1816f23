#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Zel {

class JsonArchive;

// A colour with a picture over it.
struct ImageAndColour {
    juce::Colour colour{0xFF000000};
    juce::String image;  // relative to the folder of the page file; empty for none
};

// The two backgrounds of a custom component.
struct BackgroundData {
    ImageAndColour focussed, unfocussed;
};

void loadImageAndColour(JsonArchive& archive, const char* name, ImageAndColour& value);

}  // namespace Zel
