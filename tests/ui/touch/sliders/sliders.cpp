/*
 * Exercises one knob with touches, encoder steps and typed numbers, and checks its value, its
 * label and the edits it reports. The fixture shows the knob 200 pixels wide and high around (400,
 * 400), so distances and angles in the tests relate to that centre. Each edit by the user appends
 * a letter to a string, which shows both how many there were and whether they fell inside a
 * gesture. Values set by code leave no letter.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/TestWindow.h"
#include "ui/touch/input/FollowingTouchTarget.h"
#include "ui/touch/sliders/TouchKnobWithoutHeader.h"

namespace Zel {
namespace {

using ScaleTypes = TouchSliderTypes::ScaleTypes;

struct TouchSliders : testing::Test, TypedSignalListener<void> {
    TouchSliders() {
        window.show(knob, {300, 300, 200, 200});
        knob.setFineStep(0.001);
        knob.userValueChanged.connect(this, [this] { edits += knob.gestureActive.get() ? "g" : "-"; });
    }
    void type(std::initializer_list<int> commands) {
        for (const int command : commands) knob.handleCommand(command);
    }

    TestWindow window;
    NullOverlaySupport host;
    TouchKnobWithoutHeader knob{host};
    std::string edits;  // a "g" for each one inside a gesture
};

TEST_F(TouchSliders, ADragOverTheLengthSpansTheRangeInFineSteps) {
    knob.setFineStep(0.0);
    // The way of 75 pixels is 0.375 of the height of 200, yet 0.3 is expected: the coarse step
    // still has its default here.
    window.drag({400, 450}, {400, 375}, 1);
    EXPECT_DOUBLE_EQ(knob.getValue(), 0.3);
    EXPECT_EQ(edits, "g");
    EXPECT_FALSE(knob.gestureActive.get());

    knob.setDragMode(TouchSliderTypes::DragMode::Horizontal);
    knob.setCoarseStep(0.0);
    window.drag({400, 400}, {425, 100});
    // With both steps at zero the movement counts in full: 0.3 + 25 / 200 = 0.425. The 300 pixels
    // upwards do not matter in horizontal mode.
    EXPECT_DOUBLE_EQ(knob.getValue(), 0.425);
}

TEST_F(TouchSliders, ASliderThatWasHeldStillFollowsTheFingerAtAnyScale) {
    knob.setTransform(juce::AffineTransform::scale(0.5f));
    // At half scale the knob covers 150 to 250 in the window, and 50 pixels there are 100 of its
    // own.
    window.press({200, 240});
    window.runFor(1100);
    window.dragTo({200, 190});
    EXPECT_DOUBLE_EQ(knob.getValue(), 0.5);  // half of its height
    window.release();
}

TEST_F(TouchSliders, ASidewaysMoveKeepsEveryStep) {
    knob.setFineStep(1.0 / 127);
    for (int step = 0; step <= 127; ++step) {
        // Going through float leaves the value slightly off a multiple of the step. Cutting it
        // down to a whole step during the drag would lose one step for some of the values.
        knob.setValue(float(step) / 127.0f);
        window.drag({400, 400}, {420, 400}, 1);
        EXPECT_NEAR(knob.getValue() * 127, step, 1e-3);
    }
}

TEST_F(TouchSliders, AModifierDragFollowsTheSpeedAndKeepsNegativeValues) {
    knob.setRange(-100.0, 100.0);
    knob.setValue(-50.0);
    knob.fineDragEnabled = true;
    window.holdModifiers(juce::ModifierKeys::commandModifier);
    // Twenty pixels in 20 moves are too slow to change anything, whereas 11 pixels in a single
    // move add about 0.49. Without the modifier, 11 of 200 pixels would be 11 units of this range.
    window.drag({400, 400}, {400, 380}, 20);
    EXPECT_DOUBLE_EQ(knob.getValue(), -50.0);
    window.drag({400, 400}, {400, 389}, 1);
    EXPECT_NEAR(knob.getValue(), -49.5075, 1e-3);
}

TEST_F(TouchSliders, ARotaryKnobTurnsToTheTouchThroughItsTarget) {
    knob.setDragMode(TouchSliderTypes::DragMode::AbsoluteRotary);
    FollowingTouchTarget::attach(knob, knob, juce::BorderSize<int>(30));
    // Twenty pixels outside the knob, but within the border of 30 that the target adds. Straight
    // left is 66 degrees into the sweep.
    window.press({280, 400});
    EXPECT_NEAR(knob.getValue(), 66.0 / 312, 1e-6);
    // Straight up is the middle of the sweep. The second point is only about 32 pixels from the
    // centre and leaves the value alone. The last two lie in the gap at the bottom, where two
    // pixels decide between the ends.
    const std::pair<juce::Point<int>, double> turns[] = {
        {{400, 310}, 0.5}, {{430, 410}, 0.5}, {{402, 490}, 1.0}, {{400, 490}, 0.0}};
    for (const auto& [point, value] : turns) {
        window.dragTo(point);
        EXPECT_NEAR(knob.getValue(), value, 1e-6);
    }
    window.release();
    // One for the press and three for the turns, as the point near the centre changed nothing.
    EXPECT_EQ(edits, "gggg");
}

TEST_F(TouchSliders, ADisabledSliderIsDimmedAndIgnoresTouches) {
    FollowingTouchTarget::attach(knob, knob);
    knob.setEnabled(false);
    window.drag({400, 450}, {400, 350});
    EXPECT_EQ(edits, "");
    EXPECT_NEAR(knob.getAlpha(), 0.3f, 0.01f);
}

TEST_F(TouchSliders, AnEncoderStepIsAGestureOfItsOwn) {
    knob.setCoarseStep(0.25);
    knob.increment(false);
    knob.decrement(true);
    // One coarse step up and one fine step down: 0.25 - 0.001. Each reports its edit inside a
    // gesture.
    EXPECT_DOUBLE_EQ(knob.getValue(), 0.249);
    EXPECT_EQ(edits, "gg");
}

TEST_F(TouchSliders, ALinearScaleCanReadLikeAPanControl) {
    knob.display.negativeSuffix = "L";
    knob.display.positiveSuffix = "R";
    knob.display.showMinusSign = false;
    knob.setDisplayMinimum(-50.0);
    knob.setDisplayMaximum(50.0);
    // The display range of -50 to 50 turns 0.25 into -25, 0.5 into 0 and 0.575 into 7.5. The
    // suffix carries the sign, and zero has a text of its own.
    for (const auto& [value, text] : {std::pair{0.25, "25.00L"}, {0.5, "C"}, {0.575, "7.50R"}}) {
        knob.setValue(value);
        EXPECT_EQ(knob.valueLabel.getText().toStdString(), text);
    }
}

TEST_F(TouchSliders, ATypedNumberIsShownAgainOnEveryScale) {
    const int minus = HWCommand::toggleSign;
    knob.setDisplayMinimum(-10.0);
    knob.setDisplayMaximum(10.0);
    for (const ScaleTypes scale :
         {ScaleTypes::SquareLaw, ScaleTypes::SquareLaw24dB, ScaleTypes::SquareLawAttenuating,
          ScaleTypes::Linear, ScaleTypes::LinearDecibels, ScaleTypes::Fader}) {
        knob.setScaleType(scale);
        // The entry is converted to a slider value and the label back from it, so an equal text
        // shows that both conversions of a scale match.
        type({minus, 6, HWCommand::enter});
        EXPECT_EQ(knob.valueLabel.getText().toStdString(), scale == ScaleTypes::Linear ? "-6.00" : "-6.00dB");
    }
    knob.setScaleType(ScaleTypes::Rate);
    type({2, 0, HWCommand::enter});
    EXPECT_EQ(knob.valueLabel.getText(), "20.00 Hz");
    knob.setScaleType(ScaleTypes::Plain);
    type({1, HWCommand::enter});
    EXPECT_EQ(knob.getValue(), 1.0);
}

TEST_F(TouchSliders, AnEntryWithoutAResultRestoresTheOwnersText) {
    knob.setDisplayMinimum(-1.0);
    knob.setShowValueLabel(false);
    knob.setValueLabelText("Saw");
    // A sign without a digit is no number, so enter changes no value and brings back the text set
    // by the owner.
    type({HWCommand::toggleSign, HWCommand::enter});
    EXPECT_EQ(knob.valueLabel.getText(), "Saw");

    knob.grabKeyboardFocus();
    type({1, 2, 3, 4, 5});
    EXPECT_EQ(knob.valueLabel.getText(), "123");
    // Losing the focus drops the unfinished entry just as enter did with the lone sign, and again
    // no edit is reported.
    knob.giveAwayKeyboardFocus();
    EXPECT_EQ(knob.valueLabel.getText(), "Saw");
    EXPECT_EQ(edits, "");
}

}  // namespace
}  // namespace Zel
