#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Zel {

// The pictures of the touch widgets. Layouts and drag lengths depend on their sizes.
enum class TouchImage {
    FaderCap,        // 73 x 77
    ThresholdArrow,  // 106 x 61
    MinimalCap,      // 110 x 18
    Minus,           // 184 x 91
    Plus,            // 184 x 91
    Backspace,       // 55 x 37
    TimesTwo,        // 55 x 38
    DivideByTwo,     // 35 x 39
    PlusMinus,       // 63 x 43
    DoIt,            // 29 x 28
    Clear,           // 40 x 40
    BackArrow,       // 32 x 33, also the icon of title bars
    Tick,            // 24 x 24
    SubmenuArrow,    // 16 x 16
    TickedBox,       // 50 x 50
    EmptyBox,        // 50 x 50
    OpenNode,        // 24 x 24
    ClosedNode,      // 14 x 14
};

// Draws the picture on first use and keeps it until JUCE shuts down. Message thread.
juce::Image touchImage(TouchImage which);

}  // namespace Zel
