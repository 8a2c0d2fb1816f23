/*
 * Draws the parts of the touch look into images and checks them by pixel. Most tests call one
 * drawing method on a canvas of known size and then either ask for the bounds of one colour,
 * written as "x y width height", or sample single pixels. Colours are chosen so that the part
 * under test stands out from the rest. A few images are also given a name when they are drawn.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/Canvas.h"
#include "tests/support/ui/TestPictures.h"
#include "ui/touch/look/BackgroundStyle.h"
#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchImages.h"
#include "ui/touch/look/TouchLookAndFeel.h"

namespace Zel {
namespace {

using namespace TouchPalette;

struct TouchLook : testing::Test {
    // Comes before the look, because members are initialised in this order and the GUI has to be
    // up first.
    HeadlessGui gui;
    TouchLookAndFeel& look = *TouchLookAndFeel::getInstance();
};

TEST_F(TouchLook, IsTheComponentsOwnOrTheSharedOne) {
    TouchLookAndFeel own;
    // Declared after its look, so it is gone before the look is destroyed.
    juce::Component component;
    EXPECT_EQ(TouchLookAndFeel::getFor(component), &look);
    component.setLookAndFeel(&own);
    EXPECT_EQ(TouchLookAndFeel::getFor(component), &own);
}

TEST_F(TouchLook, ShrinksAFontUntilTheTextFitsButNotBelowOnePixel) {
    juce::Font font = titilliumWebFont(FontStyle::Regular, 10.0f);
    // A width of 0 sets no limit, so the font gets the full height of 48.
    look.fitFontHeight(font, 48.0f, 0.0f, "Cutoff");
    EXPECT_EQ(font.getHeight(), 48.0f);
    look.fitFontHeight(font, 48.0f, 50.0f, "Cutoff");
    EXPECT_NEAR(measureText(font, "Cutoff"), 48, 2);
    // So many letters never fit into half a pixel, and the shrinking stops at exactly 1 even
    // though it starts from a fraction.
    look.fitFontHeight(font, 48.5f, 0.5f, juce::String::repeatedString("W", 500));
    EXPECT_EQ(font.getHeight(), 1.0f);
}

TEST_F(TouchLook, BarsFillFromTheStartOrTheMiddle) {
    const struct {
        double proportion;
        bool vertical, bipolar;
        // A border of 2 pixels leaves 100 for the bar. A quarter fills 25 from the left, or from
        // the bottom, where it starts at 102 - 25 = 77. A bipolar bar spans from the value to the
        // middle at 52, so 0.25 gives 27 to 52. An empty bar still shows 2 pixels.
        const char* filled;
    } cases[] = {{0.0, false, false, "2 2 2 100"},   {0.25, false, false, "2 2 25 100"},
                 {0.5, false, true, "52 2 2 100"},   {0.25, false, true, "27 2 25 100"},
                 {0.25, true, false, "2 77 100 25"}, {0.75, true, true, "2 27 100 25"}};
    for (const auto& c : cases) {
        const auto image = drawnBy(104, 104, [&](juce::Graphics& g) {
            look.drawBar(g, {104, 104}, c.proportion, c.vertical, c.bipolar, black, white, red);
        });
        EXPECT_EQ(areaOfColour(image, red), c.filled);
    }
}

TEST_F(TouchLook, RevealsAnImageUpToTheThumb) {
    // Fully transparent, so the thumb only matters by its size.
    const juce::Image thumb(juce::Image::ARGB, 20, 20, true);
    const auto revealed = plainImage(120, 120, red);
    const struct {
        RevealType type;
        bool vertical;
        // The thumb of 20 travels 100 pixels, so at 0.25 its centre is at 25 + 10 = 35, counted
        // from the bottom if vertical. Normal shows everything up to there, Inverted the rest, and
        // Bipolar the part between there and the middle at 60.
        const char* shown;
    } cases[] = {{RevealType::Normal, false, "0 0 35 120"},    {RevealType::Normal, true, "0 85 120 35"},
                 {RevealType::Bipolar, false, "35 0 25 120"},  {RevealType::Bipolar, true, "0 60 120 25"},
                 {RevealType::Inverted, false, "35 0 85 120"}, {RevealType::Inverted, true, "0 0 120 85"}};
    for (const auto& c : cases) {
        const auto image = drawnBy(120, 120, [&](juce::Graphics& g) {
            look.drawRevealedImage(g, {120, 120}, thumb, revealed, c.vertical, c.type, 0.25,
                                   TouchDrawing::unscaled);
        });
        EXPECT_EQ(areaOfColour(image, red), c.shown);
    }
}

TEST_F(TouchLook, PlacesFaderCapsAndTicksAlongTheTravel) {
    const auto cap = plainImage(73, 77, green);
    const auto fader =
        drawnBy(200, 500, [&](juce::Graphics& g) { look.drawFaderCap(g, 200, 500, 49, 0.25, cap); });
    // The cap is centred across the width: (200 - 73) / 2 is 63, rounded down. The track is black
    // above the cap and red below it.
    EXPECT_EQ(areaOfColour(fader, green), "63 319 73 77");
    EXPECT_EQ(fader.getPixelAt(100, 300), black);
    EXPECT_EQ(fader.getPixelAt(100, 450), red);

    const auto threshold =
        drawnBy(100, 500, [&](juce::Graphics& g) { look.drawThresholdScale(g, 100, 500, 77); });
    for (const int y : {39, 106}) EXPECT_EQ(threshold.getPixelAt(25, y), grey18);
    const auto gain =
        drawnBy(100, 500, [&](juce::Graphics& g) { look.drawGainFaderScale(g, 100, 500, 18, true); });
    EXPECT_EQ(gain.getPixelAt(70, 474), grey18);
}

TEST_F(TouchLook, DrawsAButtonInsideItsOwnBounds) {
    juce::TextButton button;
    // The position lies far outside the canvas, so nothing would show if the drawing used the
    // bounds within the parent instead of local ones.
    button.setBounds(300, 200, 40, 20);
    const auto image =
        drawnBy(40, 20, [&](juce::Graphics& g) { look.drawButtonBackground(g, button, {}, false, true); });
    EXPECT_EQ(image.getPixelAt(20, 10), blueGrey);
}

TEST_F(TouchLook, ProgressBarsFillOrShowStripes) {
    double progress = 0.0;
    juce::ProgressBar bar(progress);
    const auto drawnAt = [&](double share) {
        return drawnBy(201, 20, [&](juce::Graphics& g) { look.drawProgressBar(g, bar, 201, 20, share, {}); });
    };
    // Counts along the middle row over the 160 columns from 20 to 179, which leaves out both ends
    // of the bar.
    const auto countReddish = [](const juce::Image& image) {
        int count = 0;
        for (int x = 20; x < 180; ++x) count += image.getPixelAt(x, 10).getRed() > 100;
        return count;
    };
    // Three quarters of 201 end near x = 150, which is 130 columns after 20. At 1.0 about half of
    // the columns are red because of the stripes, and a negative share shows none.
    EXPECT_NEAR(countReddish(drawnAt(0.75)), 130, 1);
    EXPECT_NEAR(countReddish(drawnAt(1.0)), 80, 10);
    EXPECT_EQ(countReddish(drawnAt(-1.0)), 0);
}

TEST_F(TouchLook, AScrollBarShowsItsThumbOnItsTrack) {
    juce::ScrollBar bar(true);
    for (const bool vertical : {true, false}) {
        const int width = vertical ? 20 : 100, height = vertical ? 100 : 20;
        const auto image = drawnBy(width, height, [&](juce::Graphics& g) {
            look.drawScrollbar(g, bar, 0, 0, width, height, vertical, 30, 40, false, false);
        });
        const auto at = [&](int along) {
            return vertical ? image.getPixelAt(10, along) : image.getPixelAt(along, 10);
        };
        EXPECT_TRUE(at(30).isOpaque());
        // The thumb starts at 30 and is 40 long, so its last pixel is 69. Both ends have an
        // outline one pixel wide around an even inside.
        EXPECT_EQ(at(30), at(69));
        EXPECT_NE(at(30), at(31));
        EXPECT_EQ(at(31), at(68));
    }
}

TEST_F(TouchLook, ATableHeaderMarksTheSortedColumnAndDimsTheOthers) {
    juce::TableHeaderComponent header;
    header.setLookAndFeel(&look);
    header.addColumn("HH", 1, 150);
    header.addColumn("HH", 2, 150);
    header.setSize(300, 60);
    const auto unsorted = snapshotOf(header);
    EXPECT_EQ(areaOfColour(unsorted, black), "0 59 300 1");
    // A single divider stands between the two columns, 12 pixels short of the top and the bottom.
    // None is drawn after the last column.
    EXPECT_EQ(areaOfColour(unsorted, grey09), "150 12 1 36");
    EXPECT_EQ(unsorted.getPixelAt(281, 30), grey14);

    header.setSortColumnId(2, true);
    const auto sorted = snapshotOf(header, "TableHeader");
    EXPECT_EQ(sorted.getPixelAt(281, 30), grey42);
    // An area of zeros means that the colour does not occur, so nothing in the first column is
    // marked.
    EXPECT_EQ(areaOfColour(sorted.getClippedImage({150, 60}), grey42), "0 0 0 0");
}

TEST_F(TouchLook, AMessagePanelDarkensTowardsItsTexts) {
    const auto image = drawnBy(
        600, 300, [&](juce::Graphics& g) { look.drawMessagePanel({600.0f, 300.0f}, g, "Level", "-6 dB"); },
        "MessagePanel");
    EXPECT_NEAR(image.getPixelAt(5, 0).getAlpha(), 0, 2);
    EXPECT_NEAR(image.getPixelAt(5, 299).getAlpha(), 0xE6, 2);
    // Looks for a bright pixel within 150 columns of one row. The panel itself is too dark to be
    // counted.
    const auto hasText = [&](int y, int fromX) {
        for (int x = fromX; x < fromX + 150; ++x)
            if (image.getPixelAt(x, y).getRed() > 50) return true;
        return false;
    };
    // The two texts stand side by side on one row, with nothing in the middle of the panel or
    // under the right one.
    EXPECT_TRUE(hasText(230, 40) && hasText(230, 410));
    EXPECT_FALSE(hasText(150, 40) || hasText(270, 410));
}

TEST_F(TouchLook, ATreeBoxShowsItsStateAndABubbleIsPlain) {
    const auto treeBox = [&](bool isOpen) {
        juce::RectangleList<int> ink;
        drawnBy(40, 40, [&](juce::Graphics& g) {
            look.drawTreeviewPlusMinusBox(g, {40.0f, 40.0f}, {}, isOpen, false);
        }).createSolidAreaMask(ink, 0.5f);
        return ink;
    };
    auto difference = treeBox(false);
    // Subtracting the open shape from the closed one must leave something, so the states differ in
    // shape and not just in colour.
    difference.subtract(treeBox(true));
    EXPECT_FALSE(treeBox(true).isEmpty() || difference.isEmpty());

    // Both methods are pure virtual in the base and must exist, but the background is drawn
    // without them.
    struct : juce::BubbleComponent {
        void getContentSize(int&, int&) override {}
        void paintContent(juce::Graphics&, int, int) override {}
    } bubble;
    const auto image = drawnBy(40, 20, [&](juce::Graphics& g) { look.drawBubble(g, bubble, {}, {}); });
    // The colour fills the whole canvas, so there are no round corners and no arrow.
    EXPECT_EQ(areaOfColour(image, grey09), "0 0 40 20");
}

TEST_F(TouchLook, EveryPictureAndBackgroundDrawsSomething) {
    const auto isBlank = [](const juce::Image& image) {
        for (int y = 0; y < image.getHeight(); ++y)
            for (int x = 0; x < image.getWidth(); ++x)
                if (!image.getPixelAt(x, y).isTransparent()) return false;
        return true;
    };
    // Relies on ClosedNode being the last picture. One added after it would not be covered.
    for (int which = 0; which <= int(TouchImage::ClosedNode); ++which)
        EXPECT_FALSE(isBlank(touchImage(TouchImage(which)))) << which;
    // Goes one past the last style on purpose: an unknown kind must draw nothing, just like None.
    for (int kind = 0; kind <= BackgroundStyle::RoundedWithShadow + 1; ++kind) {
        const auto image = drawnBy(60, 40, [&](juce::Graphics& g) {
            look.drawImageComponentBackground(g, kind, {60, 40}, red, blue);
        });
        EXPECT_EQ(isBlank(image), kind == BackgroundStyle::None || kind > BackgroundStyle::RoundedWithShadow)
            << kind;
    }
}

}  // namespace
}  // namespace Zel
