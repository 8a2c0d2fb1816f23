#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Zel {

// How an envelope's handles are drawn: they have one look for the normal state, and one for the pressed.
struct HandleLook {
    int32_t lineWidth = 3;  // pixels
    juce::Colour line{0xFFFFFFFF}, fill{0xFFFFFFFF}, text{0xFF000000};
    juce::Colour arrowLine{0xFFFFFFFF}, arrowFill{0xFFFFFFFF};  // only pressed handles have arrows
};

}  // namespace Zel
