#include "ui/touch/menus/TouchComboBox.h"

#include <gtest/gtest.h>

#include "tests/support/ui/TestWindow.h"

namespace Zel {
namespace {

struct ComboBox : testing::Test, MenuLauncher, Trackable {
    void openMenu(std::shared_ptr<Menu> menu) override { launched = std::move(menu); }
    void closeMenu() override { launched = nullptr; }

    void make(const TouchComboBoxBase::Options& options = {}) {
        box.emplace(*this, options);
        for (int index = 0; index < 12; ++index) box->setItem(index, "Wave " + juce::String(index + 1));
        for (const int id : {2, 3, 12}) box->getMenu()->root->findItemWithId(id)->enabled = false;
        box->userValueChanged.connect(this, [this](unsigned index) { chosen.push_back(int(index)); });
        window.show(*box, {0, 0, 300, 100});
    }

    TestWindow window;
    std::shared_ptr<Menu> launched;
    std::vector<int> chosen;
    std::optional<TouchComboBox<unsigned int>> box;
};

TEST_F(ComboBox, ADoubleTapOpensTheMenuAndItsCallbackSelects) {
    make();
    EXPECT_EQ(box->getSelectedText(), "Wave 1");
    for (const int id : {5, MenuItem::noId}) {
        window.doubleClick(*box);
        ASSERT_TRUE(launched);
        std::exchange(launched, nullptr)->callback(id);
    }
    EXPECT_EQ(chosen, std::vector{4});
    EXPECT_EQ(box->getSelectedText(), "Wave 5");

    window.doubleClick(*box);
    box->setEnabled(false);
    EXPECT_FALSE(launched || box->menuOpen.get());
    EXPECT_NEAR(box->getAlpha(), 0.35f, 0.01f);
}

TEST_F(ComboBox, ALongPressOpensTheMenuToo) {
    make();
    window.press(window.centreOf(*box));
    EXPECT_TRUE(window.runUntil([&] { return launched != nullptr; }));
    window.release();
}

TEST_F(ComboBox, CanLeaveItsMenuToTheOwner) {
    TouchComboBoxBase::Options options;
    options.menuViaSignal = true;
    make(options);
    int requests = 0;
    box->menuRequested.connect(this, [&] { ++requests; });
    window.doubleClick(*box);
    box->handleCommand(HWCommand::enter);
    box->increment(false);
    EXPECT_EQ(requests, 3);
    EXPECT_TRUE(!launched && chosen.empty());
}

TEST_F(ComboBox, StepsSkipDisabledItemsAndThrottlingLosesNone) {
    make();
    for (const int steps : {1, -1, 10, 1}) box->step(steps, false);
    EXPECT_EQ(std::exchange(chosen, {}), (std::vector{3, 0, 10}));

    box->setStepThrottling(0.02f);
    for (int i = 0; i < 4; ++i) box->decrement(false);
    ASSERT_TRUE(window.runUntil([&] { return chosen.size() > 1; }));
    EXPECT_EQ(chosen, (std::vector{9, 6}));
}

TEST_F(ComboBox, ATypedNumberSelectsTheNearestItem) {
    make();
    constexpr int enter = HWCommand::enter;
    for (const int command : {4, enter, 9, 9, enter, 0, enter, 1, 0, 5, enter}) box->handleCommand(command);
    EXPECT_EQ(chosen, (std::vector{3, 11, 0, 4}));
}

TEST_F(ComboBox, OnlyADisabledItemIsShownDarker) {
    make();
    box->setTextColour(TouchPalette::amber);
    const auto colourAt = [&](int index) {
        box->setSelectedIndex(index, Notification::None);
        return findDescendant<juce::Label>(*box)->findColour(juce::Label::textColourId);
    };
    EXPECT_EQ(colourAt(1), TouchPalette::amber.darker(0.5f));
    EXPECT_EQ(colourAt(2), TouchPalette::amber.darker(0.5f));
    EXPECT_EQ(colourAt(3), TouchPalette::amber);
}

TEST_F(ComboBox, EveryStylePaints) {
    for (int style = 0; style <= int(TouchComboBoxBase::Style::NumberSeparated); ++style) {
        TouchComboBoxBase::Options options;
        options.headerText = "WAVE";
        options.style = TouchComboBoxBase::Style(style);
        options.showNumber = style % 4 == 0;
        make(options);
        const bool filled = snapshotOf(*box, "combo-" + juce::String(style)).getPixelAt(285, 85).isOpaque();
        EXPECT_EQ(filled, style == 4 || style == 11) << style;
    }
}

}  // namespace
}  // namespace Zel
