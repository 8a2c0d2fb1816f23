#include <gtest/gtest.h>

#include "tests/support/TemporaryFolder.h"
#include "tests/support/ui/TestElement.h"
#include "tests/support/ui/TestPictures.h"
#include "tests/support/ui/TestWindow.h"
#include "ui/assets/PageAssets.h"
#include "ui/touch/connectables/CustomComponent.h"
#include "ui/touch/connectables/TargettableConnectableComponent.h"
#include "ui/touch/records/classic/ConnectableXYPadData.h"

using namespace Zel;

namespace {

using Area = juce::Rectangle<int>;

struct ConnectableBase : testing::Test, TypedSignalListener<void> {
    ConnectableComponent& add(const juce::String& name = {}) {
        window.addChildComponent(
            *controls.emplace_back(std::make_unique<ConnectableComponent>(name, handles, bounds)));
        return *controls.back();
    }
    ConnectableComponent& addRelative(const juce::String& name, const juce::String& text) {
        bounds.boundsType = BoundsData::BoundsType::Relative;
        bounds.relativeBounds = text;
        return add(name);
    }

    TestWindow window{301, 201};
    BoundsData bounds;
    ResolvedHandles handles;
    const std::shared_ptr<TestElement> element = TestElement::make();
    std::vector<std::unique_ptr<ConnectableComponent>> controls;
};

}  // namespace

TEST_F(ConnectableBase, HandlesAreResolvedThroughTheRemappingAndKeptByTheirOwnNames) {
    TestDataModel model;
    model.add("Cutoff", element);
    HandleRemapping remapping;
    remapping.table = {{"xPositionHandle", "Cutoff"}, {"Gate", "Cutoff"}};
    bounds.additionalInvalidatingHandles = {"Gate"};
    handles = resolveComponentHandles(ConnectableXYPadData(), bounds, model, remapping);
    EXPECT_EQ(handles.getElement("xPositionHandle"), element);
    EXPECT_EQ(handles.getElement("Cutoff"), nullptr);
    EXPECT_EQ(handles.all, (std::vector<ElementPointer>{element, nullptr}));
    EXPECT_EQ(handles.invalidating, std::vector<ElementPointer>{element});
}

TEST_F(ConnectableBase, VisibilityFollowsValidityAndName) {
    using enum BoundsData::WhenDataModelInvalid;
    const auto gate = TestElement::make();
    handles.add("Missing", nullptr);
    handles.add("Data", element);
    handles.invalidating = {gate};
    for (const auto rule : {Hide, HideOnInvalidName, Show}) {
        bounds.showWhenDataModelInvalid = rule;
        add();
    }
    const auto shown = [&] {
        std::string flags;
        for (const auto& control : controls) flags += control->isVisible() ? '1' : '0';
        return flags;
    };
    EXPECT_EQ(shown(), "111");
    element->setName("");
    EXPECT_EQ(shown(), "101");
    element->changeValidity(false);
    EXPECT_EQ(shown(), "001");
    element->valid = true;
    element->name = "Back";
    element->automate(0.5);
    EXPECT_EQ(shown(), "111");
    gate->changeValidity(false);
    EXPECT_EQ(shown(), "000");
}

TEST_F(ConnectableBase, OnlyAVisibleControlWithAWritableElementAcceptsTheFocus) {
    using enum BoundsData::AcceptsFocus;
    EXPECT_EQ(add().focusAcceptance.get(), No);
    handles.add("Data", element);
    bounds.whenVisible = BoundsData::WhenVisible::WhenNotFocussed;
    ConnectableComponent& control = add();
    control.parentActive.set(true);
    for (const bool focussed : {false, true, false}) {
        control.setFocussed(focussed);
        EXPECT_EQ(control.active.get(), !focussed);
        EXPECT_EQ(control.focusAcceptance.get(), focussed ? No : Yes);
    }
    element->writable = false;
    element->automate(0.0);
    EXPECT_EQ(control.focusAcceptance.get(), No);
}

TEST_F(ConnectableBase, IsPlacedInPixelsInFractionsOrBesideItsSiblings) {
    bounds.bounds = {10.2f, 10.7f, 20.5f, 5.0f};
    EXPECT_TRUE(add().getBounds() == Area(10, 10, 21, 6));
    bounds.boundsType = BoundsData::BoundsType::Proportional;
    bounds.bounds = {0.5f, 0.25f, 0.5f, 0.5f};
    const auto& proportional = add("half");
    EXPECT_TRUE(proportional.getBounds() == Area(150, 50, 150, 100));

    const auto& last = addRelative("last", "first.right, first.top, left + 40, parent.height");
    const auto& first = addRelative("first", "half.left, 5, left + 10, top + 10");
    EXPECT_TRUE(last.getBounds() == Area(160, 5, 40, 196));
    window.setSize(100, 100);
    EXPECT_TRUE(first.getBounds() == Area(50, 5, 10, 10));
    EXPECT_TRUE(last.getBounds() == Area(60, 5, 40, 95));
}

TEST_F(ConnectableBase, HostileRelativeBoundsLeaveAControlWhereItWas) {
    const juce::String texts[] = {"garbage((", "1, 2, -, 4", juce::String::repeatedString("(", 100000),
                                  "left + 1, 0, right + 2, 10", "me.right, 0, left + 5, 10"};
    for (const juce::String& text : texts) {
        EXPECT_TRUE(addRelative("me", text).getBounds().isEmpty()) << text.substring(0, 30);
        controls.clear();
    }
    EXPECT_LE(addRelative("huge", "0, 0, 1e30, 0 / 0").getWidth(), 16384);

    const auto& a = addRelative("a", "b.right, 0, left + 10, 10");
    const auto& b = addRelative("b", "a.right, 0, left + 10, 10");
    window.setSize(100, 100);
    EXPECT_LE(std::max(a.getRight(), b.getRight()), 30);
}

TEST_F(ConnectableBase, ReportsHoverAndPressOnItsTouchTarget) {
    struct Control : TargettableConnectableComponent {
        Control(const BoundsData& data) : TargettableConnectableComponent({}, {}, data) {
            attachTouchTarget(*this);
        }
    };
    bounds.bounds = {10, 10, 50, 50};
    Control control(bounds);
    window.addChildComponent(control);
    EventLog log;
    control.hoverChanged.connect(this, [&](bool isOver) { log.add(isOver ? "enter" : "exit"); });
    control.focusRequested.connect(this, [&] { log.add("press"); });
    ASSERT_EQ(window.getComponentAt(30, 30), control.getTouchTarget());
    window.click(control);
    window.moveTo({200, 100});
    EXPECT_EQ(log.take(), "enter, press, exit");
}

TEST_F(ConnectableBase, ACustomComponentRunsItsActionsAndChangesItsBackgroundWithTheFocus) {
    TemporaryFolder files;
    files.write("lit.png", encodedImage(plainImage(5, 5, juce::Colours::green)));
    PageAssets assets(std::make_shared<AssetsCache>());
    assets.addFilmStrip(1, "lit.png", juce::File(files.path("")));
    EventLog log;
    const auto logs = [&](const char* word) {
        return [&log, word](const juce::Component*) { log.add(word); };
    };
    bounds.bounds = {0, 0, 100, 100};
    CustomComponent custom(
        bounds, CustomComponentData("Panel"), assets, handles,
        {{1, logs("down")}, {1, nullptr}, {2, logs("double")}, {0, logs("invalid")}},
        {{{juce::Colours::red, "lit.png"}, {juce::Colours::blue, "unknown"}}, true, false});
    juce::Component child;
    child.setBounds(50, 50, 20, 20);
    custom.addAndMakeVisible(child);
    window.addChildComponent(custom);

    window.click({10, 10});
    EXPECT_EQ(log.take(), "");
    window.doubleClick(child);
    EXPECT_EQ(log.take(), "down, down, double");

    EXPECT_TRUE(snapshotOf(custom).getPixelAt(2, 2) == juce::Colours::blue);
    custom.setFocussed(true);
    EXPECT_TRUE(snapshotOf(custom).getPixelAt(2, 2) == juce::Colours::green);
    EXPECT_TRUE(snapshotOf(custom).getPixelAt(8, 8) == juce::Colours::red);
}
