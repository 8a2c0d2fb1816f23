/*
 * Types into a text field through the on-screen keyboard and through key presses, and logs what
 * the field reports: the entered text in brackets, or "closed". The keyboard shows one page of
 * keycaps at a time, so a test has to tap Shift or Alternate before it can reach some of the keys.
 * The last test drives the page state alone, with made-up times instead of a real clock.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/TestWindow.h"
#include "ui/touch/keyboards/TextEditField.h"
#include "ui/touch/keyboards/TouchAlphaNumericKeyboard.h"

namespace Zel {
namespace {

struct Typing : testing::Test, Trackable {
    Typing() {
        window.setLookAndFeel(TouchLookAndFeel::getInstance());
        // Lets a click on the empty window take the focus from the field.
        window.setWantsKeyboardFocus(true);
        window.show(keyboard, {0, 400, 1280, 400});
        window.show(field, {100, 200, 1080, 106});
        field.grabKeyboardFocus();
        field.textEntered.connect(this, [this](const juce::String& text) { log += "[" + text + "]"; });
        field.closed.connect(this, [this] { log += "closed"; });
    }
    // The result is used without a check, so the name must belong to a key of the keyboard. UTF-8
    // is needed for names such as the euro sign.
    juce::Component& key(const char* name) { return *findDescendant(keyboard, juce::String::fromUTF8(name)); }
    void tap(std::initializer_list<const char*> names) {
        for (const char* name : names) window.click(key(name));
    }
    KeycapPages page() const { return keyboard.getPageState().page.get(); }

    TestWindow window;
    juce::String log;
    TouchAlphaNumericKeyboard keyboard;
    TextEditField field{&keyboard};
};

TEST_F(Typing, ANameTakesSeveralPages) {
    // Shift holds for one letter only, so "y" is in reach right after "K".
    tap({"Shift", "K", "y", "Alternate", "9", "Alternate", ".", "DO IT"});
    EXPECT_EQ(std::exchange(log, ""), "[Ky9.]");
    snapshotOf(window, "keyboard-letters");

    // Entering the text has not cleared it: the backspace removes the dot from "Ky9.".
    tap({"Backspace", "Space", "Alternate"});
    snapshotOf(keyboard, "keyboard-symbols");
    tap({"Shift", "€", "DO IT"});
    snapshotOf(keyboard, "keyboard-more-symbols");
    EXPECT_EQ(log, juce::String::fromUTF8("[Ky9 €]"));
}

TEST_F(Typing, TheCellOfAHiddenKeyCatchesNothing) {
    tap({"Alternate", "Alternate"});
    // The point is just outside the key, in a gap. Changing the page twice has hidden other keys,
    // and these must not take the click.
    window.click(window.pointIn(key("."), {-3, -3}));
    EXPECT_EQ(field.getText(), ".");
}

TEST_F(Typing, OnlyAllowedCharactersAndTheirPagesCanBeReached) {
    keyboard.setAllowedCharacters("0123456789.");
    EXPECT_EQ(page(), KeycapPages::Symbols);
    // With only digits and the dot allowed, the first three taps neither leave the page nor type.
    tap({"Shift", "Alternate", "@", "4", "."});
    EXPECT_EQ(field.getText(), "4.");

    keyboard.setAllowedCharacters("Q4");
    // "Q" needs no tap on Shift, since a capital is the only letter allowed.
    tap({"Alternate", "Q"});
    keyboard.setAllowedCharacters("");
    tap({"W"});
    EXPECT_EQ(field.getText(), "4.QW");
}

TEST_F(Typing, KeysWithoutACharacterChangeNothing) {
    using juce::KeyPress;
    window.type("Pad");
    field.selectAll();
    // Three of these carry a control character as their text, which must not replace the
    // selection. Each key still counts as handled.
    for (const KeyPress& key : {KeyPress(KeyPress::escapeKey, {}, 27), KeyPress(KeyPress::tabKey, {}, 9),
                                KeyPress(KeyPress::deleteKey, {}, 127), KeyPress(KeyPress::leftKey)})
        EXPECT_TRUE(window.pressKey(key));
    EXPECT_EQ(field.getHighlightedText(), "Pad");

    window.type(" ab");
    window.pressKey(KeyPress(KeyPress::backspaceKey));
    for (const int command : {7, HWCommand::toggleSign}) field.handleCommand(command);
    window.pressKey(KeyPress(KeyPress::returnKey));
    // The typed " ab" replaces the selection, the backspace takes the "b", and of the two commands
    // only the digit adds text.
    EXPECT_EQ(log, "[ a7]");
}

TEST_F(Typing, AnEmptyTextOrLosingTheFocusCloses) {
    window.type("Pad");
    window.click(*findDescendant(field, "clearButton"));
    tap({"DO IT"});
    // A single "closed" also shows that tapping the keyboard does not take the focus from the
    // field.
    EXPECT_EQ(std::exchange(log, ""), "closed");
    window.click({10, 10});
    EXPECT_EQ(log, "closed");
}

TEST(KeycapPageState, TwoQuickTapsOnShiftLockTheCapitals) {
    KeycapPageState state;
    const auto tapShiftAt = [&](int milliseconds) {
        state.tapShift(KeycapPageState::Clock::time_point(std::chrono::milliseconds(milliseconds)));
        return state.getShiftState();
    };
    EXPECT_EQ(tapShiftAt(1000), ShiftState::Once);
    // A gap of 200 ms is already too long and switches Shift off, while the 199 ms further down
    // lock it.
    EXPECT_EQ(tapShiftAt(1200), ShiftState::Off);
    EXPECT_EQ(tapShiftAt(2000), ShiftState::Once);
    EXPECT_EQ(tapShiftAt(2199), ShiftState::Locked);
    // A visit to the symbols keeps the lock, so the capitals come back.
    state.tapAlternate();
    state.tapAlternate();
    EXPECT_EQ(state.page.get(), KeycapPages::Uppercase);
    EXPECT_EQ(tapShiftAt(3000), ShiftState::Off);
    EXPECT_EQ(state.page.get(), KeycapPages::Lowercase);
}

}  // namespace
}  // namespace Zel
