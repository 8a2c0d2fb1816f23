// What the controls of a page show in windows of their own, which takes a real display.
#include <gtest/gtest.h>

#include "tests/support/ui/MessageLoop.h"
#include "tests/support/ui/RecordingFilmStrip.h"
#include "tests/support/ui/TestElement.h"
#include "tests/support/ui/TestWindow.h"
#include "tests/support/ui/VirtualDisplay.h"
#include "ui/pages/PageActions.h"
#include "ui/touch/buttons/TooltipComponent.h"
#include "ui/touch/filmstrips/FilmStripKnob.h"

using namespace Zel;

TEST(PageMenu, WritesTheChoiceAsOneGestureAndNothingWhenItIsDismissed) {
    const VirtualDisplay display;
    juce::Component page;
    page.setSize(200, 100);
    page.addToDesktop(0);
    page.setVisible(true);
    const auto element = TestElement::makeChoice({"Off", "Slow", "Fast"});
    const ActionHandler showMenu = makeMenuHandler(element, page);
    for (const int itemId : {0, 3}) {
        showMenu(&page);
        const juce::Component::SafePointer menu(juce::Component::getCurrentlyModalComponent());
        ASSERT_TRUE(menu);
        menu->exitModalState(itemId);
        ASSERT_TRUE(runMessagesUntil([&] { return menu == nullptr; }));
    }
    EXPECT_EQ(element->takeLog(), "begin, set, end");
    EXPECT_EQ(element->value, 2.0);
}

TEST(KnobTooltip, ShowsTheValueUntilThePointerLeavesOrTheKnobDies) {
    const VirtualDisplay display;
    const auto tooltip = VirtualDisplay::findWindow<TooltipComponent>;
    {
        FilmStripKnob knob(0, std::make_shared<RecordingFilmStrip>(1), nullptr);
        const juce::MouseEvent event(juce::Desktop::getInstance().getMainMouseSource(), {}, {}, 0.0f, 0.0f,
                                     0.0f, 0.0f, 0.0f, &knob, &knob, {}, {}, {}, 0, false);
        knob.mouseEnter(event);
        ASSERT_TRUE(tooltip());
        knob.setValueAndText(0.5, "50 %");
        EXPECT_EQ(tooltip()->getText(), "50 %");
        snapshotOf(*tooltip(), "knob-tooltip");
        knob.mouseExit(event);
        EXPECT_FALSE(tooltip());
        knob.mouseEnter(event);
    }
    EXPECT_FALSE(tooltip());
}
