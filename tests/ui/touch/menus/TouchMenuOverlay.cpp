#include "ui/touch/menus/TouchMenuOverlay.h"

#include <gtest/gtest.h>

#include "tests/support/ui/TestWindow.h"

namespace Zel {
namespace {

struct MenuOverlay : testing::Test, Trackable {
    MenuOverlay() {
        menu->root->addSubMenu("Empty", true);
        menu->root->addItem(1, "Init", true);
        menu->root->addItem(2, "Missing", false);
        const auto keys = menu->root->addSubMenu("Keys", true);
        const auto organs = keys->addSubMenu("Organs", true), pianos = keys->addSubMenu("Pianos", true);
        for (int id = 10; id < 13; ++id) organs->addItem(id, "Organ " + juce::String(id), true);
        for (int id = 20; id < 50; ++id) pianos->addItem(id, "Piano " + juce::String(id), true);
        menu->root->addItem(3, "Missing too", false);
        overlay->menuResult.connect(this, [this](int id) { results.push_back(id); });
        window.setWantsKeyboardFocus(true);
    }
    void open(int selectedId) {
        menu->selectedId.set(selectedId);
        overlay->setMenu(menu);
        window.show(*overlay, {0, 0, 800, 600});
        overlay->grabKeyboardFocus();
        settle();
    }
    void settle() { juce::Desktop::getInstance().getAnimator().cancelAllAnimations(true); }
    void tap(const char* name) {
        window.click(*findDescendant(*overlay, name));
        settle();
    }
    TouchList& list() { return *findDescendant<TouchList>(*overlay); }
    juce::String tickedRow() {
        for (int row = 0; row < list().getNumRows(); ++row)
            if (list().getRow(row)->isTicked()) return list().getRow(row)->getName();
        return {};
    }
    static juce::String focusedRow() { return juce::Component::getCurrentlyFocusedComponent()->getName(); }

    TestWindow window;
    std::vector<int> results;
    std::shared_ptr<Menu> menu = std::make_shared<Menu>("Sounds");
    std::unique_ptr<TouchMenuOverlay> overlay = std::make_unique<TouchMenuOverlay>();
};

TEST_F(MenuOverlay, OpensAtTheSelectedItemAndReportsOnlyAChoice) {
    open(11);
    EXPECT_EQ(overlay->title.get(), "ORGANS");
    EXPECT_EQ(tickedRow(), "Organ 11");
    snapshotOf(*overlay, "menu-ticked");

    tap("back");
    EXPECT_EQ(focusedRow(), "Organs");
    tap("Pianos");
    EXPECT_EQ(list().getBounds().toString(), "0 0 788 2400");
    window.press({400, 550});
    for (const int y : {545, 520, 200}) window.dragTo({400, y});
    window.release(500);
    EXPECT_EQ(list().getY(), -320);
    EXPECT_TRUE(results.empty());
    snapshotOf(*overlay, "menu-scrolled");

    window.press({400, 150});
    window.release(800);
    window.click({1000, 100});
    EXPECT_EQ(results, std::vector{24});
    menu->selectedId.set(1);
    EXPECT_EQ(overlay->title.get(), "PIANOS");
}

TEST_F(MenuOverlay, TicksItemsOnlyAndFollowsTheMenu) {
    open(MenuItem::noId);
    EXPECT_EQ(tickedRow(), "");
    EXPECT_EQ(list().currentIndex.get(), -1);
    EXPECT_FALSE(findDescendant(*overlay, "back")->isVisible());
    EXPECT_EQ(snapshotOf(*overlay, "menu-root").getPixelAt(795, 50), TouchPalette::grey18);
    overlay->setTickedId(1);
    EXPECT_EQ(tickedRow(), "Init");

    menu->selectedId.set(40);
    EXPECT_EQ(tickedRow(), "Piano 40");
    EXPECT_EQ(list().getY(), -20 * TouchList::rowHeight);
    menu->clear();
    EXPECT_EQ(list().getNumRows(), 0);
    EXPECT_TRUE(results.empty());
}

TEST_F(MenuOverlay, AControlSurfaceSkipsDisabledRowsAndKeepsTheCurrentOneInView) {
    const auto focus = [] { return HWFocusable::getCurrentHWFocus(); };
    open(1);
    focus()->increment(false);
    focus()->increment(false);
    EXPECT_EQ(focusedRow(), "Keys");
    focus()->handleCommand(HWCommand::enter);
    focus()->handleNavigation(HWNavigation::Next, false);
    focus()->handleNavigation(HWNavigation::Forward, false);
    settle();
    focus()->step(9, false);
    EXPECT_EQ(focusedRow(), "Piano 29");
    EXPECT_EQ(list().getY(), 490 - 10 * TouchList::rowHeight);

    for (int level = 0; level < 3; ++level) focus()->handleNavigation(HWNavigation::Back, false);
    focus()->decrement(false);
    focus()->handleCommand(HWCommand::enter);
    EXPECT_EQ(results, std::vector{1});
}

TEST_F(MenuOverlay, DismissalsReportNoNewChoice) {
    open(1);
    tap("Missing");
    window.click({400, 50});
    window.click({1000, 100});
    EXPECT_EQ(results, (std::vector{1, MenuItem::noId}));
}

TEST_F(MenuOverlay, AnEmptyMenuClosesWhenItGetsTheFocus) {
    menu->clear();
    open(MenuItem::noId);
    EXPECT_EQ(results, std::vector{MenuItem::noId});
}

TEST_F(MenuOverlay, MayBeDeletedByAChoice) {
    open(1);
    overlay->menuResult.connect(this, [this] { overlay.reset(); });
    tap("Init");
    EXPECT_EQ(results, std::vector{1});
}

TEST_F(MenuOverlay, MayBeDeletedWhenTheFocusLeaves) {
    open(1);
    overlay->menuResult.connect(this, [this] { overlay.reset(); });
    window.click({1000, 100});
    EXPECT_FALSE(overlay);
}

TEST_F(MenuOverlay, ReportsNothingWhileItIsDeleted) {
    open(30);
    overlay->focusLeftSignal.connect(this, [] { FAIL(); });
    overlay.reset();
    EXPECT_TRUE(results.empty());
}

}  // namespace
}  // namespace Zel
