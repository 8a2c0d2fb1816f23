/*
 * Clicks through a numeric keypad and compares everything it signals with one string. Digits are
 * logged as typed and each special key adds a letter or sign of its own, so both the order and the
 * number of signals are checked. Points are given in keypad coordinates where the gaps between
 * keys matter, and by key name elsewhere.
 */
#include "ui/touch/keyboards/TouchNumericKeyboard.h"

#include <gtest/gtest.h>

#include "tests/support/ui/TestWindow.h"

namespace Zel {
namespace {

struct Keypad : testing::Test, Trackable {
    Keypad() {
        keypad.setLookAndFeel(TouchLookAndFeel::getInstance());
        window.show(keypad, {50, 50, 400, 690});
        keypad.characterTyped.connect(this, [this](juce::juce_wchar character) { log += char(character); });
        // The first pair fixes the type for the bare braces after it, so these signals must all
        // have the same type.
        for (const auto& [signal, letter] : {std::pair{&keypad.backspacePressed, '<'},
                                             {&keypad.applyPressed, 'A'},
                                             {&keypad.doItPressed, 'D'},
                                             {&keypad.timesTwoPressed, '*'},
                                             {&keypad.divideByTwoPressed, '/'},
                                             {&keypad.toggleSignPressed, '-'},
                                             {&keypad.focusLeft, 'F'}})
            signal->connect(this, [this, letter = letter] { log += letter; });
    }
    TouchKeyboard::BasicButtonBase& key(const char* name) {
        return *findDescendant<TouchKeyboard::BasicButtonBase>(keypad, name);
    }

    TestWindow window;
    TouchNumericKeyboard keypad;
    std::string log;
};

TEST_F(Keypad, TheGapsBelongToTheNearestKeyUnlessItIsDisabled) {
    const auto clickAllCells = [&] {
        for (const int y : {1, 130, 250, 370, 490, 689})
            for (const int x : {1, 195, 399}) window.click(window.pointIn(keypad, {x, y}));
        return std::exchange(log, "");
    };
    EXPECT_EQ(snapshotOf(keypad, "keypad").getPixelAt(5, 5), TouchPalette::grey09);
    // There are 18 clicks on a grid of 6 rows and 3 columns. Divide and APPLY are wide and get two
    // clicks each. With the sign key and APPLY disabled 3 signals are missing, and no neighbour
    // takes those clicks.
    EXPECT_EQ(clickAllCells(), "7894561230<//*D");
    keypad.applyEnabled.set(true);
    keypad.toggleSignEnabled.set(true);
    EXPECT_EQ(clickAllCells(), "789456123-0<//*AAD");
}

TEST_F(Keypad, APressCountsAnywhereInItsCellAndNowhereElse) {
    window.drag(window.pointIn(keypad, {2, 2}), window.pointIn(keypad, {135, 115}));
    window.drag(window.centreOf(key("7")), window.pointIn(keypad, {2, 2}));
    // Released over another key, the press counts for neither of them.
    window.drag(window.centreOf(key("5")), window.centreOf(key("6")));
    window.press(window.centreOf(key("1")));
    window.dragTo({900, 0});
    // Coming back before the release makes the press count again.
    window.dragTo(window.centreOf(key("1")));
    window.release();
    EXPECT_EQ(log, "771");
}

TEST_F(Keypad, AKeyThatDisablesItselfComesUp) {
    keypad.applyEnabled.set(true);
    // Connected after the fixture's slot, so the "A" is logged before the key is disabled within
    // its own click.
    keypad.applyPressed.connect(this, [this] { keypad.applyEnabled.set(false); });
    window.click(key("APPLY"));
    window.click(key("APPLY"));
    EXPECT_EQ(log, "A");
    EXPECT_FALSE(key("APPLY").isDown());
}

TEST_F(Keypad, TakesCommandsAndReportsLosingTheFocus) {
    for (const int command : {0, 9, 10, 11, 12, -1}) keypad.handleCommand(command);
    keypad.setWantsKeyboardFocus(true);
    // The window must want the focus too, or the click beside the keypad could not take it away.
    window.setWantsKeyboardFocus(true);
    window.click(key("4"));
    window.click({1000, 100});
    EXPECT_EQ(log, "09-D4F");
}

}  // namespace
}  // namespace Zel
