/*
 * Drives a viewport with simulated touches and checks dragging, coasting, snapping, two-finger
 * scrolling and the fading scroll bar. The fixture shows tall content in a 400 pixel window and
 * attaches a vertical scroller; touches pass through the window to the scroller, which moves the
 * viewport, whose signals and position are then read. Coasting and fading take time, so those
 * tests run the event loop until a condition holds.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/TestWindow.h"
#include "ui/touch/scrolling/DrexComponentAnimator.h"
#include "ui/touch/scrolling/TouchScrollBar.h"
#include "ui/touch/scrolling/TouchViewport.h"
#include "ui/touch/scrolling/ViewportDragScroller.h"

namespace Zel {
namespace {

struct Scrolling : testing::Test, Trackable {
    Scrolling() {
        content.setSize(400, 10400);
        // The false leaves ownership here: content is a member, and the viewport must not delete
        // it.
        viewport.setViewedComponent(&content, false);
        window.show(viewport, {0, 0, 400, 400});
    }
    // Crosses the threshold, and then moves by 40 pixels every 50 ms: 800 pixels a second.
    void startFlick(TestWindow::Point direction) {
        window.press({300, 300});
        for (int i = 1; i <= 4; ++i) window.dragTo(TestWindow::Point(300, 300) + direction * 40 * i, 50);
    }

    TestWindow window;
    juce::Component content;
    TouchViewport viewport;
    // Declared after the viewport it refers to, so it is destroyed first. The optional lets a test
    // replace it with one for another axis.
    std::optional<ViewportDragScroller> scroller{std::in_place, viewport, ScrollAxes::Vertical};
};

TEST_F(Scrolling, TheContentFollowsAFingerBeyondTheThreshold) {
    window.press({200, 300});
    window.dragTo({200, 295});
    // Still 35 pixels from the press, which is not yet a scroll.
    window.dragTo({200, 265});
    EXPECT_FALSE(scroller->isScrolling.get());
    window.dragTo({250, 165});
    EXPECT_TRUE(scroller->isScrolling.get());
    window.release(200);

    EXPECT_FALSE(scroller->isScrolling.get());
    // The movement counts from the last point before scrolling began: 265 - 165 = 100 pixels, not
    // the 135 since the press. The range is 10400 - 400 = 10000, hence a proportion of 0.01;
    // horizontally nothing can scroll, which reads as -1.
    EXPECT_EQ(viewport.viewY.get(), 100);
    EXPECT_FLOAT_EQ(viewport.scrollProportionY.get(), 0.01f);
    EXPECT_EQ(viewport.scrollProportionX.get(), -1.0f);
    EXPECT_FLOAT_EQ(viewport.visibleFractionY.get(), 400.0f / 10400.0f);
}

TEST_F(Scrolling, AFlickCoastsAndStaysActiveUntilTheNextPress) {
    startFlick({0, -1});
    window.release();
    const int released = viewport.getViewPositionY();
    ASSERT_TRUE(window.runUntil([&] { return !scroller->getInertia().isMoving(); }));
    // A release at 800 pixels a second coasts about 400 pixels further.
    EXPECT_NEAR(viewport.getViewPositionY() - released, 400, 4);
    EXPECT_TRUE(scroller->isScrolling.get());
    window.press({200, 200});
    EXPECT_FALSE(scroller->isScrolling.get());
}

TEST_F(Scrolling, AHorizontalFlickSnapsOnceItIsSlow) {
    content.setSize(5000, 400);
    // Starting inside the range leaves room to coast either way.
    viewport.setViewPosition(2000, 0);
    // This destroys the vertical scroller, so the signal has to be connected afterwards.
    scroller.emplace(viewport, ScrollAxes::Horizontal);
    std::optional<ViewportScrollSnapping::Direction> direction;
    scroller->snapped.connect(this, [&](ViewportScrollSnapping::Direction snapped) { direction = snapped; });
    startFlick({1, 0});
    window.release();
    ASSERT_TRUE(window.runUntil([&] { return direction.has_value(); }));
    EXPECT_EQ(direction, ViewportScrollSnapping::Direction::Backward);
    // A finger moving right takes the view towards smaller x, hence the negative speed. The signal
    // comes once 800 has decayed to about 134.
    EXPECT_NEAR(scroller->getInertia().velocityX.get(), -134.0f, 1.0f);
}

TEST_F(Scrolling, TwoFingersScrollFasterAndJumpToTheEnds) {
    const auto moveFingerTo = [&](int x, int y, int sourceIndex = 1) {
        // The second point is the offset from a start at (0, 300), and the last argument is the
        // number of fingers.
        scroller->pointerDragged({{x, y}, {x, y - 300}, {}, sourceIndex, true, 2});
        return viewport.getViewPositionY();
    };
    EXPECT_EQ(moveFingerTo(0, 300), 0);
    // Fifty pixels scroll by 400, eight times the finger's way. The next call comes from another
    // finger and changes nothing.
    EXPECT_EQ(moveFingerTo(0, 250), 400);
    EXPECT_EQ(moveFingerTo(0, 100, 2), 400);
    EXPECT_EQ(moveFingerTo(251, 250), 10000);
    // After a jump the sideways way counts afresh: 251 pixels back lead to the start, not to the
    // 400 that this position gave before.
    EXPECT_EQ(moveFingerTo(0, 250), 0);
}

TEST_F(Scrolling, TheThumbLightsUpWhileTheContentMoves) {
    auto& bar = *findDescendant<TouchScrollBar>(viewport);
    EXPECT_EQ(bar.getBounds().toString(), "0 0 12 400");
    viewport.setViewPosition(0, 10000);
    // The thumb ends at 382 + 16 = 398, two pixels above the end of the bar.
    EXPECT_EQ(bar.getThumbBounds().toNearestInt().toString(), "2 382 9 16");

    bar.fader.holdTime = 0.3f;
    bar.fader.fadeOutTime = 0.1f;
    // Both waits are needed, in this order: an opacity of zero could also mean that the bar has
    // not lit up yet.
    EXPECT_TRUE(window.runUntil([&] { return bar.fader.opacity.get() > 0.0f; }));
    EXPECT_TRUE(window.runUntil([&] { return bar.fader.opacity.get() == 0.0f; }));
}

TEST(DrexComponentAnimator, CallsBackWhenTheComponentHasArrived) {
    const HeadlessGui gui;
    juce::Component component;
    DrexComponentAnimator animator(juce::Desktop::getInstance().getAnimator());
    juce::String arrivedAt;
    // The bounds are read inside the callback, so it has to run after the final position is set.
    animator.animateComponent(&component, {10, 20, 30, 40}, 1.0f, 50, false, 0.0, 0.0,
                              [&](juce::Component* moved) { arrivedAt += moved->getBounds().toString(); });
    ASSERT_TRUE(gui.runUntil([&] { return arrivedAt.isNotEmpty(); }));
    EXPECT_EQ(arrivedAt, "10 20 30 40");
}

}  // namespace
}  // namespace Zel
