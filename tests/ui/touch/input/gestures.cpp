/*
 * Feeds mouse and finger input to a gesture processor and checks which gestures reach its
 * listener. The flags given to the processor decide both which gestures are reported and how long
 * it must wait: a tap is held back while a double tap is still possible, and comes at once
 * otherwise. The log keeps the order of the calls, while drags and two-finger areas are stored for
 * a closer look. The last test covers a target that widens the touch area of a control.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/TestWindow.h"
#include "ui/touch/input/FollowingTouchTarget.h"
#include "ui/touch/input/TouchControl.h"

namespace Zel {
namespace {

// Writes down the gestures that it gets.
struct GestureLog : TouchControl {
    void touchPressed(const juce::MouseEvent&) override { log += "press "; }
    void touchReleased(const juce::MouseEvent&) override { log += "release "; }
    void touchTapped() override { log += "tap "; }
    void touchDoubleTapped() override { log += "double "; }
    void touchLongPressed(bool inside) override { log += inside ? "long " : "long-outside "; }
    void touchDragged(const TouchDragInfo& drag) override { drags.push_back(drag); }
    void twoTouchStarted(const TwoTouchInfo&) override { log += "two "; }
    void twoTouchMoved(const TwoTouchInfo& info) override { touches = info; }
    void twoTouchEnded() override { log += "one "; }

    // Runs the message loop until the word turns up anywhere in the log, so "long" would also be
    // found in "long-outside".
    bool waitFor(const char* word) {
        return TestWindow::runUntil([&] { return log.find(word) != std::string::npos; });
    }

    std::string log;
    std::vector<TouchDragInfo> drags;
    TwoTouchInfo touches;
};

struct Gestures : testing::Test {
    void watch(TouchGestureFlags flags) {
        window.show(control, {100, 50, 40, 20});
        processor.emplace(&control, flags);
        processor->addListener(&control);
    }

    TestWindow window;
    GestureLog control;
    // Declared after the control it points to, so it is destroyed first.
    std::optional<TouchGesturesProcessor> processor;
};

TEST_F(Gestures, OneClickIsADelayedTapAndTwoAreOnlyADoubleTap) {
    watch(TouchGestureFlags::All);
    window.doubleClick(control);
    // Long enough for a delayed tap to arrive, which shows that the double tap has replaced it.
    window.runFor(500);
    EXPECT_EQ(std::exchange(control.log, ""), "press release press release double ");

    window.click(control);
    EXPECT_EQ(control.log, "press release ");
    EXPECT_TRUE(control.waitFor("tap"));
}

TEST_F(Gestures, APlainTapComesAtOnceAndOnlyInside) {
    watch(TouchGestureFlags::Tap);
    // The control spans x from 100 to 140, so the release at 300 is outside and gives no tap.
    window.drag({110, 60}, {300, 60});
    EXPECT_EQ(control.log, "");
    window.click(control);
    EXPECT_EQ(control.log, "tap ");
}

TEST_F(Gestures, ALongPressSwallowsDragsAndTheTap) {
    watch(TouchGestureFlags::All);
    window.press({110, 60});
    ASSERT_TRUE(control.waitFor("long"));
    window.dragTo({120, 60});
    window.release();
    window.runFor(500);
    EXPECT_EQ(control.log, "press long release ");
    EXPECT_TRUE(control.drags.empty());
}

TEST_F(Gestures, MovingDoesNotCancelALongPressWithoutDrags) {
    watch(TouchGestureFlags::LongPress);
    window.press({110, 60});
    // With no drags to report, moving away leaves the long press running, and it is then reported
    // as outside.
    window.dragTo({300, 60});
    EXPECT_TRUE(control.waitFor("long-outside"));
}

TEST_F(Gestures, DragsCountInTheCoordinatesOfAnyComponent) {
    watch(TouchGestureFlags::All);
    // The control now covers 400 to 560 by 200 to 280 in the window.
    control.setTransform(juce::AffineTransform::scale(4.0f));
    window.press({410, 210});
    window.dragTo({411, 213});
    window.dragTo({400, 100});
    ASSERT_EQ(control.drags.size(), 2u);
    const TouchDragInfo &first = control.drags[0], &second = control.drags[1];
    EXPECT_EQ(first.deltaIn(window), TestWindow::Point(1, 3).toFloat());
    EXPECT_EQ(first.distanceIn(window), TestWindow::Point(1, 3).toFloat());
    EXPECT_TRUE(first.isInside);
    // The delta counts from the previous event, (411, 213), and the distance from the press at
    // (410, 210). In the control's own coordinates the distance is divided by 4.
    EXPECT_EQ(second.deltaIn(window), TestWindow::Point(-11, -113).toFloat());
    EXPECT_EQ(second.distanceIn(window), TestWindow::Point(-10, -110).toFloat());
    EXPECT_EQ(second.distanceIn(control), juce::Point<float>(-2.5f, -27.5f));
    EXPECT_FALSE(second.isInside);
}

TEST_F(Gestures, TwoFingersSpanAnArea) {
    watch(TouchGestureFlags::All);
    processor->fingerPressed(0, {0, 0});
    processor->fingerPressed(1, {50, 10});
    // Only the fingers 1 and 2 make a pair, so nothing has started yet.
    processor->fingerPressed(3, {0, 0});
    EXPECT_EQ(control.log, "");
    processor->fingerPressed(2, {20, 40});
    processor->fingerMoved(1, {70, 0});
    // The area spans both fingers: (50, 10) and (20, 40) at the start, then (70, 0) and (20, 40).
    // Their order does not matter.
    EXPECT_EQ(control.touches.startArea.toString(), "20 10 30 30");
    EXPECT_EQ(control.touches.currentArea.toString(), "20 0 50 40");
    processor->fingerReleased(2);
    processor->fingerReleased(1);
    // The gesture ends once, although both fingers are lifted.
    EXPECT_EQ(control.log, "two one ");
}

TEST_F(Gestures, ADisabledProcessorReportsNothing) {
    watch(TouchGestureFlags::Tap);
    processor->setEnabledState(false);
    window.click(control);
    EXPECT_EQ(control.log, "");
    processor->setEnabledState(true);
    window.click(control);
    EXPECT_EQ(control.log, "tap ");
}

TEST_F(Gestures, AListenerMayDeleteTheProcessor) {
    struct Deleter : TouchGesturesListener {
        // Destroys the processor in the middle of its own callback, so the calling code must not
        // use its members after the listener returns.
        void touchPressed(const juce::MouseEvent&) override { owned.reset(); }
        std::unique_ptr<TouchGesturesProcessor> owned;
    } deleter;
    window.show(control, {100, 50, 40, 20});
    deleter.owned = std::make_unique<TouchGesturesProcessor>(&control, TouchGestureFlags::All);
    deleter.owned->addListener(&deleter);
    window.click(control);
    EXPECT_FALSE(deleter.owned);
}

TEST(FollowingTouchTarget, CatchesTouchesAroundItsControlAndGoesAwayWithIt) {
    TestWindow window;
    auto control = std::make_unique<GestureLog>();
    control->setWantsKeyboardFocus(true);
    auto& target = FollowingTouchTarget::attach(*control, *control, {5, 10, 5, 10});
    window.show(*control, {100, 50, 40, 20});
    // The border is given as top, left, bottom, right: 10 pixels are added on each side and 5
    // above and below.
    EXPECT_EQ(target.getBounds().toString(), "90 45 60 30");

    // This point is outside the control but inside the target, which passes on both the gestures
    // and the focus.
    window.click({92, 47});
    EXPECT_EQ(control->log, "press release ");
    EXPECT_TRUE(control->hasKeyboardFocus(false) && control->hasFocus());

    control->setEnabled(false);
    control->setTopLeftPosition(200, 50);
    // While the control is disabled its target lets touches through to the window. Once enabled,
    // the target catches them at the new position, even over the control itself.
    EXPECT_EQ(window.getComponentAt(210, 60), &window);
    control->setEnabled(true);
    EXPECT_EQ(window.getComponentAt(210, 60), &target);
    control->setVisible(false);
    EXPECT_FALSE(target.isVisible());

    control.reset();
    EXPECT_EQ(window.getNumChildComponents(), 0);
}

}  // namespace
}  // namespace Zel
