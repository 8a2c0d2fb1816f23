/*
 * Checks how knobs and images pick, hold and paint the frames of a film strip, and how the knob
 * reacts to the mouse. The strip is a recording one with 101 frames, so painting a component into
 * a snapshot tells which frame it asked for. Presses of a slider are gathered in a string, which
 * shows whether a drag was started and ended.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/RecordingFilmStrip.h"
#include "tests/support/ui/TestWindow.h"
#include "ui/touch/filmstrips/FilmStripImage.h"
#include "ui/touch/filmstrips/FilmStripKnob.h"

namespace Zel {
namespace {

struct FilmStrips : testing::Test, TypedSignalListener<void> {
    void recordPressesOf(TaggedSlider& slider) {
        slider.pressed.connect(this, [this](bool pressed) { presses += pressed ? "down " : "up "; });
    }

    // The snapshot forces a paint, and the strip then reports the frame it was asked for, or -1 if
    // there was none.
    int frameShownBy(juce::Component& component) {
        snapshotOf(component);
        return strip->takePaintedFrame();
    }

    TestWindow window;
    std::shared_ptr<RecordingFilmStrip> strip = std::make_shared<RecordingFilmStrip>(101);
    // The components under test get a pointer to this property. They are locals of the tests, so
    // they go before it does.
    Property<bool> active{false};
    std::string presses;
};

TEST_F(FilmStrips, AKnobShowsTheFrameOfItsShareOfTheRange) {
    FilmStripKnob knob(0, strip, &active);
    knob.setRange(-500.0, 500.0);
    // The share of the range is scaled to the last frame and rounded: -496 is 0.4 % and gives
    // frame 0, -200 is 30 % and gives 30, 496 is 99.6 % and gives 100.
    for (const auto& [value, frame] : {std::pair{-496.0, 0}, {-200.0, 30}, {0.0, 50}, {496.0, 100}}) {
        knob.setValueAndText(value, {});
        EXPECT_EQ(frameShownBy(knob), frame);
    }
}

TEST_F(FilmStrips, AFrameIsHeldOnlyWhileTheOwnerIsActive) {
    FilmStripImage image(strip, {}, &active);
    image.frame.set(3);
    EXPECT_FALSE(strip->isFrameHeld());
    active.set(true);
    EXPECT_TRUE(strip->isFrameHeld());
    active.set(false);
    EXPECT_FALSE(strip->isFrameHeld());
}

TEST_F(FilmStrips, AnImageShowsOnlyItsBackgroundPastTheLastFrame) {
    FilmStripImage image(strip, juce::Colours::blue, nullptr);
    image.frame.set(100);
    EXPECT_EQ(frameShownBy(image), 100);
    image.frame.set(500);
    // Frames run from 0 to 100, so 500 is limited to 101, one past the end, which stands for no
    // frame.
    EXPECT_EQ(image.frame.get(), 101u);
    EXPECT_EQ(frameShownBy(image), -1);
    EXPECT_EQ(snapshotOf(image).getPixelAt(5, 5), juce::Colours::blue);
}

TEST_F(FilmStrips, AMissingStripHasNoSizeAndDrawsNothing) {
    active.set(true);
    FilmStripKnob knob(0, nullptr, &active);
    FilmStripImage image(nullptr, {}, &active);
    // The list type is spelled out because pointers to two different classes would not deduce a
    // common one.
    for (juce::Component* component : std::initializer_list<juce::Component*>{&knob, &image}) {
        EXPECT_TRUE(component->getBounds().isEmpty());
        // Without a strip the bounds are empty, so a size is needed before there is a pixel to
        // look at.
        component->setSize(10, 10);
        EXPECT_TRUE(snapshotOf(*component).getPixelAt(5, 5).isTransparent());
    }
}

TEST_F(FilmStrips, TheWheelScrollsThePageAndLeavesTheKnobAlone) {
    struct : juce::Component {
        void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails&) override { ++turns; }
        int turns = 0;
    } page;
    FilmStripKnob knob(0, strip, &active);
    knob.showTooltip = false;
    page.addAndMakeVisible(knob);
    window.show(page, {200, 200});
    window.turnWheel(window.centreOf(knob), 1.0f);
    EXPECT_EQ(page.turns, 1);
    EXPECT_EQ(knob.getValue(), 0.0);
}

TEST_F(FilmStrips, AValueFromOutsideDoesNotDisturbADrag) {
    FilmStripKnob knob(0, strip, &active);
    knob.showTooltip = false;
    recordPressesOf(knob);
    window.show(knob, {100, 300, 40, 30});
    window.press({120, 315});
    // The pointer goes up 125 pixels, which is worth about half of the range.
    window.dragTo({120, 190});
    // During the drag the new text is taken over, but the value stays with the pointer.
    knob.setValueAndText(0.1, "10 %");
    EXPECT_NEAR(knob.getValue(), 0.5, 0.011);
    EXPECT_EQ(knob.valueText.get(), "10 %");
    window.release();
    EXPECT_EQ(presses, "down up ");
}

TEST_F(FilmStrips, AnAltClickResetsAndStartsNoDrag) {
    FilmStripKnobWithReset knob(0, strip, &active);
    knob.showTooltip = false;
    knob.setResetValue(0.25);
    window.show(knob, {100, 300, 40, 30});
    // A plain drag first moves the value away, so that the reset has something to undo. Presses
    // are recorded only afterwards.
    window.drag({120, 315}, {120, 100});

    recordPressesOf(knob);
    window.holdModifiers(juce::ModifierKeys::altModifier);
    window.drag({120, 315}, {120, 200});
    EXPECT_DOUBLE_EQ(knob.getValue(), 0.25);
    EXPECT_EQ(presses, "");
}

}  // namespace
}  // namespace Zel
