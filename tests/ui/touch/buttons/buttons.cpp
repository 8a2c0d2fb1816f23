#include <gtest/gtest.h>

#include "tests/support/ui/TestWindow.h"
#include "ui/touch/buttons/TooltipComponent.h"
#include "ui/touch/buttons/TouchDrawable.h"
#include "ui/touch/buttons/TouchDrawableButton.h"
#include "ui/touch/buttons/TouchDrawableToggleButton.h"
#include "ui/touch/buttons/TouchEnvelopeHandleImageComponent.h"
#include "ui/touch/input/FollowingTouchTarget.h"
#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchImages.h"

namespace Zel {
namespace {

using TriggerMode = TouchDrawableButtonBase::TriggerMode;

struct PushButton : testing::Test, Trackable {
    PushButton() {
        window.show(*button, {100, 100, 80, 80});
        button->clickedSignal.connect(this, [this] { log += "clicked "; });
    }

    TestWindow window;
    std::string log;
    std::unique_ptr<TouchDrawableButton> button = std::make_unique<TouchDrawableButton>(
        "button", touchImage(TouchImage::Tick), TouchDrawing::unscaled, [this] { log += "fired "; });
};

TEST_F(PushButton, FiresOnlyIfReleasedOnItOrOnItsTarget) {
    window.drag({140, 140}, {190, 140});
    EXPECT_EQ(log, "");
    EXPECT_FALSE(button->isDown());

    window.press({140, 140});
    window.dragTo({300, 140});
    window.dragTo({150, 140});
    EXPECT_EQ(snapshotOf(*button, "button-pressed").getPixelAt(10, 10), TouchPalette::red);
    window.release();
    EXPECT_EQ(std::exchange(log, ""), "fired clicked ");

    FollowingTouchTarget::attach(*button, *button, juce::BorderSize<int>(20));
    window.drag({90, 140}, {190, 140});
    EXPECT_EQ(std::exchange(log, ""), "fired clicked ");

    button->setEnabled(false);
    window.click(*button);
    EXPECT_EQ(log, "");
    EXPECT_NEAR(button->getAlpha(), 0.3f, 0.01f);
}

TEST_F(PushButton, CanFireOnPressAndComesUpByItself) {
    button->triggerMode = TriggerMode::OnPress;
    window.press({140, 140});
    EXPECT_TRUE(button->isDown());
    EXPECT_TRUE(window.runUntil([&] { return !button->isDown(); }));
    window.release();
    EXPECT_EQ(log, "fired ");
}

TEST_F(PushButton, TakesTheFocusColourAndTheEnterCommand) {
    auto& look = *findDescendant<TouchImageComponent>(*button);
    button->grabFocus();
    EXPECT_EQ(look.getImageColour(), TouchPalette::red);
    button->handleCommand(HWCommand::toggleSign);
    button->handleCommand(HWCommand::enter);
    EXPECT_EQ(log, "fired clicked ");
    HWFocusable().grabFocus();
    EXPECT_TRUE(look.getImageColour().isTransparent());
}

TEST(Buttons, MayBeDeletedByAnyCallOfAClick) {
    TestWindow window;
    Trackable receiver;
    std::unique_ptr<TouchDrawableButtonBase> button;
    int callsLeft = 0;
    const auto call = [&] {
        if (--callsLeft == 0) button.reset();
    };
    const auto survivesClick = [&](TriggerMode mode, bool isToggle, int fatalCall) {
        callsLeft = fatalCall;
        if (isToggle)
            button = std::make_unique<TouchDrawableToggleButton>("toggle", [&](bool) { call(); });
        else
            button = std::make_unique<TouchDrawableButton>("button", touchImage(TouchImage::Tick),
                                                           TouchDrawing::unscaled, call);
        button->triggerMode = mode;
        for (auto* signal : {&button->pressedSignal, &button->clickedSignal})
            signal->connect(&receiver, call);
        window.show(*button, {100, 100, 80, 80});
        window.click(*button);
        return button != nullptr;
    };
    const struct {
        TriggerMode mode;
        int callsOfPushButton, callsOfToggle;
    } cases[] = {
        {TriggerMode::OnRelease, 3, 3},
        {TriggerMode::OnPress, 2, 2},
        {TriggerMode::Momentary, 1, 3},
        {TriggerMode::NoTrigger, 1, 2},
    };
    for (const auto& row : cases) {
        for (const bool isToggle : {false, true}) {
            int calls = 0;
            while (!survivesClick(row.mode, isToggle, calls + 1)) ++calls;
            EXPECT_EQ(calls, isToggle ? row.callsOfToggle : row.callsOfPushButton) << int(row.mode);
        }
    }
}

// The log has "(" and ")" for the gesture, and the values that the user sets.
struct LoggedToggle : TouchDrawableToggleButton {
    explicit LoggedToggle(TestWindow& window) : TouchDrawableToggleButton("SYNC") {
        window.show(*this, {100, 100, 120, 60});
        gestureActive.connect(&receiver, [this](bool active) { log += active ? "(" : ")"; });
        userValueChanged.connect(&receiver, [this](bool on) { log += on ? "1" : "0"; });
    }
    std::string log;
    Trackable receiver;
};

TEST(ToggleButton, WritesItsValueInsideOneGestureInEveryMode) {
    const struct {
        TriggerMode mode;
        bool startsOn, staysOn, releasedOutside;
        const char* log;
    } cases[] = {
        {TriggerMode::OnRelease, false, false, false, "(1)"},
        {TriggerMode::OnRelease, true, false, false, "(0)"},
        {TriggerMode::OnRelease, true, true, false, "()"},
        {TriggerMode::OnRelease, false, false, true, "()"},
        {TriggerMode::OnPress, false, false, true, "(1)"},
        {TriggerMode::Momentary, false, false, false, "(10)"},
        {TriggerMode::NoTrigger, false, false, false, "()"},
    };
    TestWindow window;
    for (const auto& row : cases) {
        LoggedToggle toggle(window);
        toggle.triggerMode = row.mode;
        toggle.setStaysOnWhenPressed(row.staysOn);
        for (int round = 0; round < 2; ++round) {
            toggle.setValue(row.startsOn);
            window.drag({110, 110}, {row.releasedOutside ? 400 : 112, 110});
            EXPECT_EQ(std::exchange(toggle.log, ""), row.log) << int(row.mode);
        }
    }
}

TEST(ToggleButton, ShowsWhileHeldWhatAReleaseWouldMakeOfIt) {
    TestWindow window;
    LoggedToggle toggle(window);
    const auto looksOn = [&](const char* name) {
        return snapshotOf(toggle, name).getPixelAt(10, 10) == TouchPalette::red;
    };
    toggle.setValue(true);
    EXPECT_TRUE(looksOn("toggle-on"));
    window.press({110, 110});
    EXPECT_FALSE(looksOn("toggle-off"));
    toggle.setStaysOnWhenPressed(true);
    EXPECT_TRUE(looksOn(""));
}

TEST(ToggleButton, StepsUpToOnAndDownToOff) {
    TestWindow window;
    LoggedToggle toggle(window);
    for (const int direction : {-1, 1, 1, -1}) toggle.step(direction, false);
    EXPECT_EQ(toggle.log, "(1)(0)");
}

TEST(TouchDrawable, ShowsAHandlesArrowsWhilePressed) {
    TestWindow window;
    auto highlight = std::make_unique<TouchEnvelopeHandleHighlightImageComponent>("A", 20.0f);
    highlight->showLowerMarker = false;
    TouchDrawable handle(std::make_unique<TouchEnvelopeHandleImageComponent>("A", 20.0f),
                         std::move(highlight));
    window.show(handle, {0, 0, 120, 120});
    EXPECT_TRUE(snapshotOf(handle, "handle").getPixelAt(8, 60).isTransparent());

    window.press({60, 60});
    const juce::Image pressed = snapshotOf(handle, "handle-pressed");
    EXPECT_EQ(pressed.getPixelAt(8, 60), TouchPalette::white);
    EXPECT_TRUE(pressed.getPixelAt(60, 112).isTransparent());
}

TEST(TooltipComponent, OpensTowardsTheMiddleOfTheDisplayAndStaysOnIt) {
    const HeadlessGui gui;
    const juce::Rectangle<int> display(0, 0, 1000, 800);
    TooltipComponent tooltip;
    tooltip.setText("440 Hz");
    EXPECT_EQ(tooltip.getBoundsBeside({100, 100}, display).getPosition().toString(), "124, 106");
    EXPECT_EQ(tooltip.getBoundsBeside({900, 700}, display).getBottomRight().toString(), "888, 694");
    tooltip.setText(juce::String::repeatedString("long ", 100));
    EXPECT_TRUE(display.contains(tooltip.getBoundsBeside({900, 700}, display)));
}

}  // namespace
}  // namespace Zel
