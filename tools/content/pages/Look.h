#pragma once

#include <juce_graphics/juce_graphics.h>

#include <array>

#include "editor/style/Fonts.h"

// The colours and the type scale of the editor's pages. All sizes are screen pixels at a scale of 100 %.
namespace Pages {

// Pages and pictures have twice the resolution, so they are sharp up to 200 %.
inline constexpr int unitsPerPixel = 2;

namespace Palette {
inline const juce::Colour ground(0xff15171b);
inline const juce::Colour panel(0xff24272e);
inline const juce::Colour well(0xff15171b);    // displays, and the groove of a knob
inline const juce::Colour raised(0xff353a44);  // buttons, lists and unlit tracks
inline const juce::Colour line(0xff5a6170);
inline const juce::Colour caption(0xffa9b0bd);
inline const juce::Colour text(0xfff1f3f6);
inline const juce::Colour clipping(0xffff5a4f);

// What a value belongs to. The first four are the operators, which differ in lightness too.
enum Tint : int { Operator1, Accent = 4, Macro, tintCount };
inline const std::array<juce::Colour, tintCount> tints = {juce::Colour(0xffff7d5c), juce::Colour(0xffffd55e),
                                                          juce::Colour(0xff3fd4a0), juce::Colour(0xffb08cff),
                                                          juce::Colour(0xff62c4ff), juce::Colour(0xffe9dfcb)};
inline const juce::Colour accent = tints[Accent];
}  // namespace Palette

struct TextStyle {
    const char* family;
    const char* weight;
    float height;
    juce::Colour colour;

    TextStyle in(juce::Colour other) const { return {family, weight, height, other}; }
    juce::Font createFont() const {
        return Zel::FontData{family, Zel::fontStyleFromName(weight), height}.createFont();
    }
};

namespace Type {
inline const TextStyle title{"Nexa", "Bold", 16.0f, Palette::text};
inline const TextStyle caption{"Roboto", "Regular", 13.0f, Palette::caption};
inline const TextStyle value{"Roboto", "SemiBold", 13.0f, Palette::text};
inline const TextStyle choice{"Roboto", "SemiBold", 14.0f, Palette::text};
}  // namespace Type

}  // namespace Pages
