#include "ui/touch/buttons/TouchRadioButton.h"

#include <gtest/gtest.h>

#include "tests/support/ui/TestWindow.h"

namespace Zel {
namespace {

struct RadioButton : testing::Test, Trackable {
    RadioButton() {
        for (int value = 0; value < 3; ++value)
            radio.addItem(std::make_unique<TouchDrawableToggleButton>(juce::String(value)), value, value);
        window.show(radio, {100, 100, 206, 106});
        radio.userValueChanged.connect(this, [this](int value) { changes.push_back(value); });
    }
    TestWindow::Point at(int value) { return window.centreOf(*radio.getButton(value)); }
    std::string litButtons() {
        std::string lit;
        for (int value = 0; value < 3; ++value) lit += radio.getButton(value)->showsPressedLook() ? 'X' : '.';
        return lit;
    }

    TestWindow window;
    TouchRadioButton<int> radio{2, TouchRadioButtonBase::Style::Lines, "", TouchPalette::white};
    std::vector<int> changes;
};

TEST_F(RadioButton, LaysOutAGridInWhichACellShowsItsFirstButton) {
    radio.addItem(std::make_unique<TouchDrawableToggleButton>("hidden"), 3, 1);
    radio.setVisible(true);
    EXPECT_EQ(radio.getButton(1)->getBounds().toString(), "103 3 100 50");
    EXPECT_EQ(radio.getButton(2)->getBounds().toString(), "3 53 100 50");
    EXPECT_FALSE(radio.getButton(3)->isVisible());
    EXPECT_EQ(snapshotOf(radio, "radio").getPixelAt(20, 20), TouchPalette::red);
}

TEST_F(RadioButton, AClickOnAnotherButtonIsOneChange) {
    for (const int value : {0, 2, 2, 1}) window.click(at(value));
    EXPECT_EQ(changes, (std::vector{2, 1}));
    EXPECT_EQ(litButtons(), ".X.");
    radio.setValue(0);
    EXPECT_EQ(litButtons(), "X..");
}

TEST_F(RadioButton, TakesNoClicksWhileItIsDisabled) {
    radio.setEnabled(false);
    window.click(at(1));
    EXPECT_LT(radio.getAlpha(), 0.5f);
    radio.setEnabled(true);
    window.click(at(2));
    EXPECT_EQ(changes, std::vector{2});
}

TEST_F(RadioButton, ASlideChoosesTheButtonOnWhichItEnds) {
    window.press(at(1));
    EXPECT_EQ(litButtons(), ".X.");
    window.dragTo(at(2));
    EXPECT_EQ(litButtons(), "..X");
    window.release();
    EXPECT_EQ(changes, std::vector{2});
    EXPECT_EQ(litButtons(), "..X");

    window.press(at(0));
    window.dragTo({600, 600});
    EXPECT_EQ(litButtons(), "..X");
    window.release();
    EXPECT_EQ(changes, std::vector{2});
    EXPECT_EQ(litButtons(), "..X");
}

TEST_F(RadioButton, TouchTargetsTakePartInSlides) {
    TouchTarget left, right;
    window.show(left, {50, 50, 150, 100});
    window.show(right, {200, 50, 150, 100});
    radio.setTouchTarget(0, left);
    radio.setTouchTarget(1, right);
    EXPECT_EQ(radio.getLeftmostTouchTarget(), &left);
    EXPECT_EQ(radio.getTopmostTouchTarget(), &right);

    window.click({340, 60});
    window.drag({340, 60}, {60, 60});
    EXPECT_EQ(changes, (std::vector{1, 0}));
    EXPECT_EQ(litButtons(), "X..");
    radio.setVisible(false);
    EXPECT_FALSE(left.isVisible());
}

}  // namespace
}  // namespace Zel
