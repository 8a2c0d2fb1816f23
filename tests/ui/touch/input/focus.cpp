/*
 * Checks who holds the hardware focus and where its highlight is painted. The first test logs the
 * gain and loss calls of two bare focusables. The others nest two containers around two controls,
 * click one to focus it, and look at the painted pixels or the repainted area.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/TestWindow.h"
#include "ui/touch/input/TouchControl.h"

namespace Zel {
namespace {

TEST(HWFocusable, OneControlHoldsTheFocusAtATime) {
    struct Logged : HWFocusable {
        Logged(std::string& log, std::string name) : log(log), name(std::move(name)) {}
        void hwFocusGained() override { log += "+" + name; }
        void hwFocusLost() override { log += "-" + name; }
        std::string& log;
        std::string name;
    };
    std::string log;
    {
        Logged a(log, "a"), b(log, "b");
        a.grabFocus();
        a.grabFocus();
        b.grabFocus();
        a.canGrabFocus = false;
        a.grabFocus();
        EXPECT_TRUE(b.hasFocus() && !a.hasFocus());
    }
    // The second grab by "a" and the refused one add nothing. "b" dies while it has the focus,
    // which clears the current focus without a logged loss.
    EXPECT_EQ(log, "+a-a+b");
    EXPECT_EQ(HWFocusable::getCurrentHWFocus(), nullptr);
}

struct FocusHighlight : testing::Test {
    FocusHighlight() {
        window.show(outer, {0, 0, 400, 400});
        outer.addAndMakeVisible(inner);
        inner.setBounds(100, 100, 200, 100);
        for (TouchControl* control : {&left, &right}) {
            control->setWantsKeyboardFocus(true);
            inner.addAndMakeVisible(control);
        }
        left.setBounds(10, 10, 40, 20);
        right.setBounds(120, 40, 40, 20);
        window.click(left);
    }
    int alphaAt(int x, int y) { return snapshotOf(outer).getPixelAt(x, y).getAlpha(); }

    TestWindow window;
    TouchHWFocusablesContainer outer, inner;
    TouchControl left, right;
};

TEST_F(FocusHighlight, IsPaintedByTheNearestContainerOnly) {
    // The area reaches 15 pixels past the control, from -5 to 65 and from -5 to 45, and is then
    // clipped to the container.
    EXPECT_EQ(inner.getHighlightArea(left).toString(), "0 0 65 45");
    EXPECT_EQ(alphaAt(130, 120), 0x19);
    // This point is 4 pixels above the inner container. The outer one would colour it if it
    // painted a highlight too.
    EXPECT_EQ(alphaAt(130, 96), 0);
    left.hideHighlight = true;
    EXPECT_EQ(alphaAt(130, 120), 0);
}

TEST_F(FocusHighlight, IsRepaintedWhenTheFocusMovesToASibling) {
    // Drops what was repainted so far, so that only the effect of the next click is measured.
    window.takeRepaintedArea();
    window.click(right);
    const auto repainted = window.takeRepaintedArea();
    for (TouchControl* control : {&left, &right})
        EXPECT_TRUE(repainted.containsRectangle(inner.getHighlightArea(*control) + inner.getPosition()));
}

}  // namespace
}  // namespace Zel
