#include "ui/touch/numbers/EditNumberSlider.h"

#include <gtest/gtest.h>

#include "tests/support/ui/TestWindow.h"

using namespace Zel;

namespace {

struct EditNumberSliders : testing::Test, EditNumberSliderListener {
    EditNumberSliders() {
        window.show(slider, {100, 100, 80, 20});
        slider.addListener(this);
        slider.setValue(50.0f, false);
    }
    void editNumberSliderChanged(EditNumberSlider*) override { ++changes; }

    TestWindow window;
    EditNumberSlider slider{"Amount"};
    int changes = 0;
};

}  // namespace

TEST_F(EditNumberSliders, ADragCountsFromThePress) {
    window.press({120, 110});
    window.dragTo({120, 100});
    EXPECT_EQ(slider.getText(), "55.0");
    window.dragTo({120, 110});
    window.release();
    EXPECT_EQ(slider.getValue(), 50.0f);
    EXPECT_EQ(changes, 2);
    EXPECT_FALSE(slider.isBeingEdited());
}

TEST_F(EditNumberSliders, AnAltClickResetsIntoTheRangeWithoutOpeningTheEditor) {
    window.holdModifiers(juce::ModifierKeys::altModifier);
    window.click(slider);
    EXPECT_EQ(slider.getValue(), 1.0f);
    EXPECT_EQ(changes, 1);
    EXPECT_FALSE(slider.isBeingEdited());
}

TEST_F(EditNumberSliders, ATypedNumberIsFilteredAndClamped) {
    slider.setRange(-10.0f, 100.0f, 1.0f);
    for (const auto& [typed, shown] : {std::pair{"1x2.54", "12.5"}, {"-300", "-10.0"}, {".", "0"}}) {
        window.click(slider);
        ASSERT_TRUE(slider.isBeingEdited());
        window.type(typed);
        window.pressKey(juce::KeyPress(juce::KeyPress::returnKey));
        ASSERT_TRUE(window.runUntil([&] { return !slider.isBeingEdited(); }));
        EXPECT_EQ(slider.getText(), shown);
    }
}
