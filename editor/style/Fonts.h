#pragma once

#include <juce_graphics/juce_graphics.h>

namespace Zel {

// The fonts that are compiled into the plug-in. Each typeface is parsed on first use and then shared by all
// instances. Message thread.

// Style indices. Any other value selects Regular.
namespace FontStyle {
enum : int {
    Black,
    Bold,
    BoldItalic,
    Italic,
    Light,
    LightItalic,
    Regular,
    SemiBold,
    SemiBoldItalic,
    Thin,
    ThinItalic,
    Book,
    BookItalic,
    count
};
}  // namespace FontStyle

// Takes the names above, matched exactly. Any other name returns Regular.
int fontStyleFromName(const juce::String& name);

// The height is that from the ascender to the descender.
juce::Font robotoFont(int style, float height);        // the editor's own components
juce::Font titilliumWebFont(int style, float height);  // the touch widgets
juce::Font nexaFont(int style, float height);          // Nexa isn't free, so Urbanist stands in for it

// For sizes in points, which JUCE 7 converts wrongly on Linux.
constexpr float robotoHeightPerPoint = 1.171875f;
constexpr float titilliumWebHeightPerPoint = 1.521f;

// A font from the arguments of juce::FontOptions, which JUCE 7 doesn't have. Its metrics are those of JUCE 7.
template <class... Options>
juce::Font makeFont(const Options&... options) {
#if JUCE_MAJOR_VERSION >= 8
    return juce::FontOptions(options...).withMetricsKind(juce::TypefaceMetricsKind::legacy);
#else
    return juce::Font(options...);
#endif
}

// The width of a line of text, and how many whole pixels it takes.
float exactTextWidth(const juce::Font& font, const juce::String& text);
int measureText(const juce::Font& font, const juce::String& text);

// A font as page files describe it.
struct FontData {
    juce::String name;  // "Roboto" or "Nexa"; any other family is Titillium Web
    int style = FontStyle::Regular;
    float height = 10.0f;

    juce::Font createFont() const;

    bool operator==(const FontData&) const = default;
};

}  // namespace Zel
