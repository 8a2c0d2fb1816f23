#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Zel {

// The colours of the touch widgets. The number of a grey is its brightness in percent.
namespace TouchPalette {

inline const juce::Colour black{0xFF000000};
inline const juce::Colour white{0xFFFFFFFF};
inline const juce::Colour red{0xFFD31145};
inline const juce::Colour blue{0xFF36B2FF};
inline const juce::Colour skyBlue{0xFF70D6FD};
inline const juce::Colour cyan{0xFF00D9FF};
inline const juce::Colour paleCyan{0xFF80ECFF};
inline const juce::Colour mint{0xFF80FFCA};
inline const juce::Colour green{0xFF2DD06C};
inline const juce::Colour yellow{0xFFFFD836};
inline const juce::Colour amber{0xFFFEB642};
inline const juce::Colour orange{0xFFFF7F00};
inline const juce::Colour blueGrey{0xFFC7CDE1};
inline const juce::Colour grey06{0xFF10100F};
inline const juce::Colour grey09{0xFF171717};
inline const juce::Colour grey12{0xFF1E1D1E};
inline const juce::Colour grey14{0xFF242428};
inline const juce::Colour grey16{0xFF28282A};
inline const juce::Colour grey18{0xFF2F2F34};
inline const juce::Colour grey42{0xFF6A6A6C};
inline const juce::Colour grey50{0xFF808285};
inline const juce::Colour grey82{0xFFD1D1D5};

// Derived colours are written out, because juce::Colour::withAlpha rounds differently.
inline const juce::Colour transparent{0x00000000u};
inline const juce::Colour whiteAlpha10{0x19FFFFFFu};
inline const juce::Colour whiteAlpha50{0x7FFFFFFFu};
inline const juce::Colour grey12Alpha50{0x7F1E1D1Eu};
inline const juce::Colour grey12Alpha70{0xB31E1D1E};
inline const juce::Colour grey42Alpha50{0x7F6A6A6Cu};
inline const juce::Colour grey18Brighter{0xFF747477};

}  // namespace TouchPalette

// The colours of a slider that is drawn as a bar.
struct ColourBarColours {
    juce::Colour background = TouchPalette::grey18;
    juce::Colour outline = TouchPalette::grey42;
    juce::Colour value = TouchPalette::red;
};

inline ColourBarColours defaultColourBarColours() {
    return {};
}

}  // namespace Zel
