/*
 * Draws slider painters onto 200 by 200 images and reads the result back from the pixels. The
 * fixture's paint turns a painter and a proportion into an image, and the tests compare single
 * pixels or the box that one colour occupies, written as x, y, width and height. Flat colours tell
 * thumb, value and background apart. The film strip test asks a recording strip for the painted
 * frame instead.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/Canvas.h"
#include "tests/support/ui/RecordingFilmStrip.h"
#include "tests/support/ui/TestPictures.h"
#include "ui/touch/painters/KnobPainters.h"
#include "ui/touch/painters/ThumbPainters.h"
#include "ui/touch/painters/TouchSliderBarPainter.h"
#include "ui/touch/painters/TouchSliderFilmstripPainter.h"

namespace Zel {
namespace {

using namespace TouchPalette;

struct SliderPainters : testing::Test {
    static juce::Image paint(SliderPainter&& painter, double proportion) {
        return drawnBy(200, 200, [&](juce::Graphics& g) { painter.paint(g, {200, 200}, proportion); });
    }
    static juce::Image block(int width, int height) { return plainImage(width, height, green); }

    HeadlessGui gui;
};

TEST_F(SliderPainters, ARingFillsFromTheLeftEndOrFromTheTop) {
    const juce::Point<int> left(29, 100), upperLeft(50, 50), upperRight(150, 50);
    const auto isFilled = [](const juce::Image& image, juce::Point<int> at) {
        return image.getPixelAt(at.x, at.y) == red;
    };
    // The 312 degrees run from 156 left of the top to 156 right of it. At 0.3 the value lies at
    // -156 + 93.6 = -62.4 degrees, so a fill from the start covers the left point (-90) but not
    // the upper left one (-45).
    const auto unipolar = paint(TouchKnobRingValuePainter(312.0, false), 0.3);
    EXPECT_TRUE(isFilled(unipolar, left));
    EXPECT_FALSE(isFilled(unipolar, upperLeft));
    // A bipolar ring fills between the top and -62.4 degrees, which swaps the two results.
    const auto bipolar = paint(TouchKnobRingValuePainter(312.0, true), 0.3);
    EXPECT_FALSE(isFilled(bipolar, left));
    EXPECT_TRUE(isFilled(bipolar, upperLeft));
    EXPECT_FALSE(isFilled(bipolar, upperRight));
}

TEST_F(SliderPainters, ARotatingImageIsScaledToFitAndTurnsClockwise) {
    const auto pointer = drawnBy(50, 50, [](juce::Graphics& g) {
        g.setColour(red);
        g.fillRect(20, 0, 10, 25);
    });
    // At scale 0.5 the pictures take 100 pixels, so the pointer is doubled in size. Full value on
    // a 180 degree sweep turns it by 90 degrees: the red bar leaves (100, 85) and reaches (115,
    // 100).
    const auto image = paint(TouchKnobRotatingImagePainter(180.0, block(100, 100), pointer, 0.5f), 1.0);
    EXPECT_EQ(image.getPixelAt(115, 100), red);
    EXPECT_EQ(image.getPixelAt(100, 85), green);
    EXPECT_EQ(areaOfColour(image, green), "50 50 100 100");
    EXPECT_TRUE(
        paint(TouchKnobRotatingImagePainter(312.0, {}, {}, 1.0f), 0.5).getPixelAt(100, 100).isTransparent());
}

TEST_F(SliderPainters, AThumbTravelsFromEndToEnd) {
    // Across its travel the thumb sits two pixels below the middle: (200 - 40) / 2 + 2 = 82. The
    // same shift shows at the top of a vertical slider.
    EXPECT_EQ(areaOfColour(paint(TouchSliderThumbOnlyPainter(block(20, 40), false), 0.0), green),
              "0 82 20 40");
    EXPECT_EQ(areaOfColour(paint(TouchSliderTrackAndThumbPainter(block(20, 40), true), 1.0), green),
              "90 2 20 40");
    // The thumb's own 40 pixels are no part of its travel, so 200 becomes 160.
    EXPECT_EQ(TouchSliderTrackAndThumbPainter(block(20, 40), true).adjustDragLength(200), 160);
}

TEST_F(SliderPainters, AThumbUncoversItsPictureFromAnEndOrFromTheMiddle) {
    // The edge of the picture follows the centre of the thumb: 0.75 * (200 - 20) = 135, plus half
    // of its width is 145. Bipolar uncovers from the middle at 100 up to there.
    const std::pair<RevealType, const char*> cases[] = {{RevealType::Normal, "0 0 145 200"},
                                                        {RevealType::Inverted, "145 0 55 200"},
                                                        {RevealType::Bipolar, "100 0 45 200"}};
    for (const auto& [type, area] : cases) {
        const auto image = paint(
            TouchSliderRevealAndThumbPainter(block(20, 40), plainImage(200, 200, red), false, type), 0.75);
        EXPECT_EQ(areaOfColour(image, red), area);
        EXPECT_EQ(areaOfColour(image, green), "135 82 20 40");
    }
}

TEST_F(SliderPainters, AShortBarIsCentredAndShortensTheDrag) {
    EXPECT_EQ(areaOfColour(paint(TouchSliderBarPainter(true, false, 0.5f), 0.0), grey42), "0 50 200 100");
    EXPECT_EQ(TouchSliderBarPainter(true, false, 0.5f).adjustDragLength(200), 100);
}

TEST_F(SliderPainters, AFilmStripCanBeReversed) {
    const struct {
        int frames;
        bool reversed;
        double proportion;
        // The expected index; -1 stands for no frame, as for an empty strip or a proportion above
        // 1.
        int frame;
    } cases[] = {{10, false, 0.5, 5}, {10, true, 0.0, 9},  {10, true, 1.0, 0},
                 {1, false, 0.7, 0},  {0, false, 0.0, -1}, {10, false, 1.2, -1}};
    for (const auto& c : cases) {
        const auto strip = std::make_shared<RecordingFilmStrip>(c.frames);
        paint(TouchSliderFilmstripPainter(strip, c.reversed, nullptr), c.proportion);
        EXPECT_EQ(strip->takePaintedFrame(), c.frame);
    }
}

}  // namespace
}  // namespace Zel
