#include <gtest/gtest.h>

#include "tests/support/ui/TestOverlayHost.h"
#include "tests/support/ui/TestWindow.h"
#include "ui/touch/numbers/TouchNumericEditorWithOverlay.h"

namespace Zel {
namespace {

struct NumericEditors : testing::Test, TypedSignalListener<void> {
    template <class T>
    void show(TouchNumericEditorAdvancedOverlay<T>& editor) {
        window.show(editor, {51, 200, 698, 500});
        window.show(editor.keyboard, {800, 0, 480, 800});
    }
    void press(std::initializer_list<const char*> names) {
        for (const char* name : names) window.click(*findDescendant(window, name));
    }

    TestWindow window;
};

TEST_F(NumericEditors, ShowTheNumberOrTheTextOfASpecialValue) {
    TouchNumericEditorBase<int> whole(-9, 500, NumericSnapMode::Free, NumericDisplayMode::Number);
    whole.minimumDigits = 3;
    whole.unit = " ms";
    whole.zeroText = "Off";
    whole.maxText = "Max";
    for (const auto& [value, text] : {std::pair{7, "007 ms"}, {-7, "-07 ms"}, {0, "Off"}, {500, "Max"}}) {
        whole.setValue(value);
        EXPECT_EQ(whole.valueLabel.getText().toStdString(), text);
    }
    TouchNumericEditorBase<float> real(0.5f, 5.0f, NumericSnapMode::Free, NumericDisplayMode::Number);
    EXPECT_EQ(real.getDisplayText(), "0.50");
    real.decimals = 0;
    real.setValue(5.0f);
    EXPECT_EQ(real.getDisplayText(), "5");
    TouchNumericEditorBase<float> level(3.0f, 6.0f, NumericSnapMode::Free, NumericDisplayMode::Decibels);
    EXPECT_EQ(level.getDisplayText(), "3.00dB");
}

TEST_F(NumericEditors, StepsSnapAndStayInTheRange) {
    TouchNumericEditorBase<float> real(0.0f, 2.0f, NumericSnapMode::ToStep, NumericDisplayMode::Number);
    real.setCoarseStep(0.25f);
    EXPECT_FLOAT_EQ(real.stepValueBy(0.6f, 1, false), 0.75f);
    EXPECT_FLOAT_EQ(real.stepValueBy(0.7f, 1, false), 1.0f);
    EXPECT_FLOAT_EQ(real.stepValueBy(0.7f, 1, true), 0.71f);

    const int largest = std::numeric_limits<int>::max();
    TouchNumericEditorBase<int> whole(-65536, largest, NumericSnapMode::ToStep, NumericDisplayMode::Number);
    whole.setCoarseStep(5);
    EXPECT_EQ(whole.stepValueBy(9, 1, true), 10);
    EXPECT_EQ(whole.stepValueBy(largest, 1, false), largest);
    whole.toggleSign();
    EXPECT_EQ(whole.getValue(), 65536);
}

TEST_F(NumericEditors, ThrottledStepsAddUp) {
    TouchNumericEditorBase<int> editor(0, 100, NumericSnapMode::Free, NumericDisplayMode::Number);
    editor.throttleSteps = true;
    editor.throttleSeconds = 0.01f;
    for (int i = 0; i < 5; ++i) editor.increment(false);
    EXPECT_EQ(editor.getValue(), 1);
    EXPECT_TRUE(window.runUntil([&] { return editor.getValue() == 5; }));
}

TEST_F(NumericEditors, TheSimpleOverlayTakesDragsAndButtons) {
    TouchNumericEditorSimpleOverlay<int> editor(0, 100, "AMOUNT");
    window.show(editor, {100, 400, 400, 130});
    int confirmations = 0;
    editor.confirmSignal.connect(this, [&] { ++confirmations; });
    window.drag({300, 500}, {300, 370});
    EXPECT_EQ(editor.getValue(), 50);
    EXPECT_FALSE(editor.gestureActive.get());
    press({"btnPlus", "btnPlus", "btnMinus"});
    EXPECT_EQ(editor.getValue(), 51);
    EXPECT_EQ(confirmations, 0);
    snapshotOf(editor, "NumericSimpleOverlay");

    editor.blocked = true;
    window.drag({300, 500}, {300, 370});
    press({"btnPlus"});
    EXPECT_EQ(editor.getValue(), 51);
    editor.giveAwayKeyboardFocus();
    EXPECT_EQ(confirmations, 1);
}

TEST_F(NumericEditors, TheKeypadCommitsAClampedEntry) {
    TouchNumericEditorAdvancedOverlay<int> editor(0, 100, {});
    show(editor);
    press({"9", "9", "9"});
    EXPECT_EQ(editor.getValue(), 0);
    press({"APPLY"});
    EXPECT_EQ(editor.getValue(), 100);
    EXPECT_FALSE(findDescendant<TouchKeyboard::BasicButtonBase>(window, "APPLY")->isDown());

    press({"/ 2", "/ 2", "/ 2"});
    EXPECT_EQ(editor.getValue(), 12);
    press({"-/+", "4", "7", "BACK", "* 2", "btnPlus"});
    EXPECT_EQ(editor.getShownText(), "9");
    window.drag({400, 400}, {400, 300});
    EXPECT_EQ(editor.getShownText(), "19");
    EXPECT_EQ(editor.getValue(), 12);
}

TEST_F(NumericEditors, NegativeNumbersCanBeTypedWhereTheRangeHasThem) {
    TouchNumericEditorAdvancedOverlay<float> editor(-12.0f, 12.0f, {});
    editor.unit = " st";
    show(editor);
    press({"1", "2", "5", "-/+"});
    EXPECT_EQ(editor.getShownText(), "-1.25 st");
    press({"DO IT"});
    EXPECT_EQ(editor.getValue(), -1.25f);

    editor.setRange(-96.0f, 0.0f);
    press({"6", "0", "0", "* 2", "APPLY"});
    EXPECT_EQ(editor.getValue(), -12.0f);
    press({"0", "APPLY"});
    EXPECT_EQ(editor.getShownText(), "0.00 st");
}

TEST_F(NumericEditors, TheKeysOfAControlSurfaceTypeToo) {
    TouchNumericEditorAdvancedOverlay<int> editor(-99, 99, {});
    show(editor);
    for (const int command : {4, 2, HWCommand::toggleSign, HWCommand::enter}) editor.handleCommand(command);
    EXPECT_EQ(editor.getValue(), -42);
}

TEST_F(NumericEditors, AnEntryInDecibelsThatReachesSilenceStaysThere) {
    TouchNumericEditorAdvancedOverlay<float> editor(-100.0f, 6.0f, {}, NumericDisplayMode::Decibels);
    show(editor);
    press({"6", "0", "0", "0", "-/+", "* 2", "APPLY"});
    EXPECT_EQ(editor.getShownText(), "-INF dB");
}

struct NumericFields : NumericEditors {
    NumericFields() { window.show(*field, {20, 720, 150, 70}); }

    TestOverlayHost host{window};
    std::optional<TouchNumericEditorWithOverlay<int>> field{std::in_place, host, 0, 127, "ATTACK"};
};

TEST_F(NumericFields, DoItCommitsAndCloses) {
    int edits = 0;
    field->userValueChanged.connect(this, [&] { ++edits; });
    snapshotOf(*field, "NumericField");
    field->handleCommand(6);
    ASSERT_TRUE(field->isOverlayOpen());
    press({"4"});
    snapshotOf(*host.shown, "NumericFieldOverlay");
    press({"DO IT"});
    EXPECT_FALSE(host.shown);
    EXPECT_EQ(field->getValue(), 64);
    EXPECT_EQ(edits, 1);
}

TEST_F(NumericFields, ALongPressOpensTheOverlayWithTheFieldsRangeAndStep) {
    field->setRange(0, 25);
    field->setCoarseStep(10);
    window.press(window.centreOf(*field));
    ASSERT_TRUE(window.runUntil([&] { return field->isOverlayOpen(); }));
    window.release();
    press({"btnPlus", "APPLY"});
    EXPECT_EQ(field->getValue(), 10);
    press({"9", "9", "DO IT"});
    EXPECT_EQ(field->getValue(), 25);
}

TEST_F(NumericFields, TheTitleBarClosesAndDropsTheEntry) {
    window.doubleClick(*field);
    ASSERT_TRUE(host.shown);
    window.click({700, 540});  // beside the plus button, on its touch target
    window.drag({20, 400}, {20, 300});
    press({"9"});
    window.click({300, 50});
    EXPECT_FALSE(host.shown);
    EXPECT_EQ(field->getValue(), 13);

    window.doubleClick(*field);
    EXPECT_TRUE(findDescendant(*host.shown, "valueLabel")->isVisible());
    field.reset();
    EXPECT_FALSE(host.shown);
}

TEST_F(NumericFields, TheOverlayClosesWhenTheFocusLeavesIt) {
    window.doubleClick(*field);
    press({"btnPlus"});
    EXPECT_TRUE(host.shown);
    field->grabKeyboardFocus();
    EXPECT_FALSE(host.shown);
}

}  // namespace
}  // namespace Zel
