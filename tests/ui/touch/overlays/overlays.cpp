#include <gtest/gtest.h>

#include "tests/support/ui/TestWindow.h"
#include "ui/touch/overlays/ComponentShowingListener.h"
#include "ui/touch/overlays/TouchOverlay.h"

namespace Zel {
namespace {

struct LoggedOverlay : TouchOverlay {
    LoggedOverlay() : TouchOverlay("Cutoff") {
        backgroundPressedNotice.connect(this, [this] { log += "notice "; });
        focusLeftSignal.connect(this, [this] { log += "left "; });
    }
    void requestClose() override { log += "close "; }
    bool hasOpenSubOverlay() const override { return subOverlayOpen; }

    std::string log;
    bool subOverlayOpen = false;
};

struct Overlay : testing::Test {
    Overlay() {
        window.show(overlay, {0, 0, 800, 600});
        window.show(pageControl, {900, 0, 50, 50});
        overlay.addToContent(&first);
        overlay.addToContent(&second);
        first.setBounds(0, 0, 50, 50);
        second.setBounds(100, 0, 50, 50);
        for (auto* control : {&first, &second, &pageControl}) control->setWantsKeyboardFocus(true);
    }

    TestWindow window;
    LoggedOverlay overlay;
    juce::Component first, second, pageControl;
};

TEST_F(Overlay, SharesItsTitleWithItsTitleBar) {
    TouchOverlayTitlebar& titlebar = *overlay.getTitlebar();
    EXPECT_EQ(titlebar.getBounds().toString(), "0 0 800 110");
    EXPECT_EQ(overlay.getContentBounds().toString(), "0 110 800 490");
    EXPECT_EQ(titlebar.title.get(), "Cutoff");
    titlebar.title.set("Resonance");
    overlay.subtitle.set("FILTER");
    EXPECT_EQ(overlay.title.get(), "Resonance");
    EXPECT_EQ(titlebar.subtitle.get(), "FILTER");
    EXPECT_TRUE(snapshotOf(titlebar, "titlebar").getPixelAt(790, 10).isOpaque());
}

TEST_F(Overlay, APressBesideItsControlsAsksToClose) {
    window.click(first);
    EXPECT_EQ(overlay.log, "");
    window.click({400, 400});
    window.click({400, 50});
    EXPECT_EQ(overlay.log, "close notice close notice ");
}

TEST_F(Overlay, ReportsOnceThatTheFocusHasLeftForThePage) {
    for (int round = 0; round < 2; ++round) {
        for (auto* control : {&first, &second, &pageControl}) window.click(*control);
        EXPECT_EQ(std::exchange(overlay.log, ""), "left ");
    }
    window.click(first);
    first.giveAwayKeyboardFocus();
    window.click(first);
    overlay.subOverlayOpen = true;
    window.click(pageControl);
    EXPECT_EQ(overlay.log, "");
}

TEST_F(Overlay, ATitleEditorLiesBesideTheIcon) {
    struct Editor : TouchOverlayTitlebar::Editor {
        void setText(const juce::String& text, juce::Justification) override { setName(text); }
        void setLimits(int, const juce::String&) override {}
        bool isEditing() const override { return true; }
    };
    TouchOverlayTitlebar titlebar;
    titlebar.setSize(800, 100);
    EXPECT_FALSE(titlebar.isEditing());
    titlebar.setEditor(std::make_unique<juce::Component>("title"), std::make_unique<Editor>());
    titlebar.setEditorText("Cutoff");
    EXPECT_TRUE(titlebar.isEditing());
    EXPECT_EQ(findDescendant(titlebar, "Cutoff")->getBounds().toString(), "109 9 673 82");
    EXPECT_EQ(findDescendant(titlebar, "title")->getBounds().toString(), "109 0 691 100");
}

TEST(VisibilityWatchers, FollowAComponentFromParentToParent) {
    struct Counting : juce::Component {
        void visibilityChanged() override { ++changes; }
        int changes = 0;
    };
    TestWindow window;
    juce::Component hiddenParent;
    window.addChildComponent(hiddenParent);
    auto child = std::make_unique<Counting>();
    const TouchParentVisibilityWatcher watcher(*child);
    const ComponentShowingListener listener(child.get());

    window.addAndMakeVisible(*child);
    EXPECT_TRUE(listener.showing.get());
    hiddenParent.addAndMakeVisible(*child);
    EXPECT_FALSE(listener.showing.get());
    child->changes = 0;
    hiddenParent.setVisible(true);
    EXPECT_TRUE(listener.showing.get());
    EXPECT_EQ(child->changes, 1);
    child.reset();
    EXPECT_FALSE(listener.showing.get());
}

}  // namespace
}  // namespace Zel
