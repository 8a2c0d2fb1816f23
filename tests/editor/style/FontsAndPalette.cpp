/*
 * Checks the palette's fixed and tinted colours, how style names and family names lead to
 * typefaces, and how a text is shortened to a width. The tests that create fonts start JUCE first,
 * in a local that outlives the fonts declared after it.
 */
#include <gtest/gtest.h>
#include <juce_events/juce_events.h>

#include <set>

#include "editor/style/FittedText.h"
#include "editor/style/Fonts.h"
#include "editor/style/Palette.h"

namespace Zel {
namespace {

TEST(Palette, HasFixedColoursAndTintedGreys) {
    EXPECT_EQ(paletteColour(0).getARGB(), 0xff151819);
    // Not every entry is opaque: the alpha here is 0x0c, 12 of 255.
    EXPECT_EQ(paletteColour(23).getARGB(), 0x0cff9600u);
    EXPECT_EQ(paletteColour(72).getARGB(), 0xff2d2f33);
    EXPECT_EQ(paletteColour(180).getARGB(), 0xffffffff);
    // One past the last index checked above gives transparent black instead of reading beyond the
    // table.
    EXPECT_EQ(paletteColour(181).getARGB(), 0u);

    setPaletteTint(0.0f, 0.0f);
    EXPECT_EQ(paletteColour(5).getSaturation(), 0.0f);
    setPaletteTint(0.57f, 0.15f);
    // The entry takes the tint's hue as it is but only half its saturation: 0.15 becomes 0.075.
    EXPECT_EQ(paletteColour(5), juce::Colour::fromHSV(0.57f, 0.075f, 0.5f, 1.0f));
}

TEST(Fonts, StyleNamesMatchExactly) {
    EXPECT_EQ(fontStyleFromName("Black"), 0);
    EXPECT_EQ(fontStyleFromName("SemiBold"), 7);
    EXPECT_EQ(fontStyleFromName("BookItalic"), 12);
    // Style 6 is the fallback, also for a name in lower case and for an empty one.
    for (const char* name : {"Medium", "bold", "Heavy", ""}) EXPECT_EQ(fontStyleFromName(name), 6) << name;
}

TEST(Fonts, EveryStyleHasItsOwnFace) {
    const juce::ScopedJuceInitialiser_GUI juce;
    // The faces are counted over the same styles for each family. Nexa has 13 different ones, so
    // with 11 some Roboto styles share a face.
    const std::pair<const char*, size_t> families[] = {{"Roboto", 11}, {"roboto", 11}, {"Nexa", 13}};
    for (const auto& [family, faceCount] : families) {
        // JUCE's glyph cache tells faces apart by these names.
        std::set<juce::String> faces;
        for (int style = 0; style < FontStyle::count; ++style) {
            const juce::Font font = FontData{family, style, 20.0f}.createFont();
            // Six letters at height 20 must have a real width, which a face without glyphs would
            // not give.
            EXPECT_GT(measureText(font, "Cutoff"), 20);
            faces.insert(font.getTypefaceName() + "/" + font.getTypefaceStyle());
        }
        EXPECT_EQ(faces.size(), faceCount) << family;
    }
    EXPECT_EQ(FontData{"roboto"}.createFont().getTypefaceName(), "Titillium Web");
}

TEST(Fonts, HeightsShareOneTypefaceAndUnknownStylesAreRegular) {
    const juce::ScopedJuceInitialiser_GUI juce;
    // Compares pointers: both heights must use the very same typeface object, not an equal copy.
    EXPECT_EQ(robotoFont(1, 12.0f).getTypefacePtr(), robotoFont(1, 20.0f).getTypefacePtr());
    EXPECT_EQ(robotoFont(1, 12.0f).getHeight(), 12.0f);
    // The values just outside the range, -1 below and 13 above.
    for (int style : {-1, 13}) EXPECT_EQ(robotoFont(style, 12.0f), robotoFont(FontStyle::Regular, 12.0f));
}

TEST(FittedText, ShorteningKeepsBothEndsAndFits) {
    const juce::ScopedJuceInitialiser_GUI juce;
    const juce::Font font = robotoFont(FontStyle::Regular, 14.5f);
    const juce::String shortened = shortenInTheMiddle("ABCDEFGHKL", font, 40);
    // The pattern asks for the first letter, at least one dot and the last two letters, with case
    // respected.
    EXPECT_TRUE(shortened.matchesWildcard("A*.*KL", false)) << shortened;
    EXPECT_LE(measureText(font, shortened), 40);
}

}  // namespace
}  // namespace Zel
