#include <gtest/gtest.h>

#include "tests/support/TemporaryFolder.h"
#include "tests/support/ui/PageTexts.h"
#include "tests/support/ui/TestElement.h"
#include "tests/support/ui/TestPictures.h"
#include "tests/support/ui/TestWindow.h"
#include "ui/pages/ComponentFactory.h"
#include "ui/pages/GuiScriptablePage.h"
#include "ui/touch/connectables/overlays/TouchConnectableOverlay.h"
#include "ui/touch/input/HWFocusable.h"

using namespace Zel;
using namespace PageTexts;

namespace {

struct Page : testing::Test {
    PageDescription describe(const json& file) const {
        return describePage(parsePageData(file.dump(), juce::File(files.path(""))), 1.0f);
    }

    juce::Viewport& show(const json& file, float scale = 1.0f) {
        page = std::make_unique<GuiScriptablePage>(describe(file).withScale(scale), model);
        window.show(page->getViewport(), window.getLocalBounds());
        return page->getViewport();
    }
    ConnectableComponent& control(const juce::String& name) {
        return *findDescendant<ConnectableComponent>(window, name);
    }
    std::string childrenOf(const juce::String& name) {
        juce::String text;
        for (const juce::Component* child : control(name).getChildren())
            text << child->getName() << child->getX() << " ";
        return text.toStdString();
    }

    static json onPress(const json& anAction) { return {{"actions", json::array({anAction})}}; }

    TestWindow window{1000, 600};
    TemporaryFolder files;
    TestDataModel model;
    std::unique_ptr<GuiScriptablePage> page;
};

// A tree whose root is bound, unlike that of a tab, so that its nodes can take the focus.
struct PointerFocus : Page {
    PointerFocus() {
        model.add("Data");
        model.add("Other");
        const json frame = withBounds(child("Focus", "frame"), {{"whenVisible", "WhenFocussed"}});
        const PageDescription description =
            describe(pageFile({{"Main", definition({child("Cell", "a", "0 0 50 50"),
                                                    child("Cell", "b", "50 0 50 50", "Other")})},
                               {"Cell", definition({frame})}}));
        page = std::make_unique<GuiScriptablePage>(PageDescription(), model);
        const auto assets = std::make_shared<PageAssets>(description.assets);
        BoundsData bounds;
        bounds.acceptsHWFocus = BoundsData::AcceptsFocus::Children;
        bounds.bounds = {10, 20, 100, 50};
        container.emplace(buildComponent({model, *page, description.definitions, assets, overlays},
                                         CustomComponentData("Main"), bounds, {}));
        window.addAndMakeVisible(*container);
    }

    std::string framed() {
        std::string names;
        for (const char* name : {"a", "b"})
            if (findDescendant(control(name), "frame")->isVisible()) names += name;
        return names;
    }

    NullOverlaySupport overlays;
    std::optional<GuiScriptableContainerComponent> container;
};

}  // namespace

TEST_F(Page, RepeatsStandSideBySideAndCountTheirHandlesUp) {
    const auto second = model.add("P 25");
    const json row = definition({child("Switch", "A", "10 0 40 40", "P {Increment: Base 14, Step 11}"),
                                 child("Unknown", "", "0 50 5 5")},
                                {{"repeats", 3}});
    show(pageFile({{"Main", row}, {"Switch", definition({}, onPress(action("Toggle Switch")))}}));
    EXPECT_EQ(childrenOf("Main"), "A10 0 A50 5 A90 10 ");
    window.click({70, 20});
    EXPECT_EQ(second->takeLog(), "begin, set, end");

    show(pageFile({{"Main", definition({child("Focus", "F"), child("Idle", "I")}, {{"repeats", 0}})},
                   {"Idle", definition({}, {{"repeats", 4294967295u}})}}));
    EXPECT_EQ(childrenOf("Main"), "F0 I0 ");
}

TEST_F(Page, ASwitchTogglesAboutTheMiddleOfItsRange) {
    const auto element = model.add("Switch");
    show(pageFile({{"Main", definition({}, onPress(action("Toggle Switch", "", {{"Data", "Switch"}})))}}));
    const std::tuple<ValueRange, double, double> cases[] = {
        {{0, 1}, 1, 0},     {{0, 1}, 0.5, 1}, {{0, 127}, 100, 0}, {{10, 20}, 10, 20},
        {{10, 20}, 16, 10}, {{1, 0}, 1, 0},   {{1, 0}, 0, 1}};
    for (const auto& [range, before, after] : cases) {
        element->range = range;
        element->value = before;
        window.click({5, 5});
        EXPECT_EQ(element->value, after) << before;
    }
    show(pageFile({{"Main", definition({}, onPress(action("Toggle Switch")))}}));
    window.click({5, 5});  // without an element
}

TEST_F(Page, OnlyUnknownActionsGoToTheOwner) {
    struct Owner : ActionHandlerFactory {
        ActionHandler createActionHandler(const ActionDescription&, NumericDataModel<juce::String>&,
                                          const HandleRemapping&) override {
            return [](const juce::Component*) {};
        }
    } owner;
    GuiScriptablePage owned({}, model, &owner), alone({}, model);
    for (const char* known : {"Focus Lost", "X-Dial", "Show Overlay"})
        EXPECT_FALSE(owned.createActionHandler({known, "", "menu overlay "}, model, {})) << known;
    EXPECT_TRUE(owned.createActionHandler({"Other", "", ""}, model, {}));
    EXPECT_FALSE(alone.createActionHandler({"Other", "", ""}, model, {}));
    alone.createActionHandler({"Show Overlay", "", "menu overlay"}, model,
                              {})(nullptr);  // without an element
}

TEST_F(Page, ScrollBarsShowOnlyForSeveralTabsOrAPageThatDoesNotFit) {
    struct Case {
        std::vector<json> tabs;
        float scale;
        const char* content;
        int preferredHeight;
        bool horizontal, vertical;
    };
    const Case cases[] = {
        {{tab("Main", "0 0 800 400"), tab("Main", "0 0 600 500", 1)}, 1, "0 0 1400 500", 514, true, false},
        {{tab("Main", "0 0 1000 600")}, 1, "0 0 1000 600", 600, false, false},
        {{tab("Main", "0 0 1280 628")}, 0.57f, "0 0 730 358", 358, false, false},
        {{tab("Main", "0 0 600 400", 0, {{"scale", 0.5}})}, 4, "0 0 1200 800", 814, true, true},
        {{tab("Main", "0 0 0 0"), tab("Unknown", "10 20 100 50", 1)}, 1, "0 0 110 70", 70, false, false},
        {{}, 1, "0 0 0 0", 0, false, false}};
    for (const Case& c : cases) {
        juce::Viewport& viewport = show(pageFile({{"Main", definition()}}, c.tabs), c.scale);
        EXPECT_EQ(viewport.getViewedComponent()->getBounds().toString(), c.content);
        EXPECT_EQ(page->getPreferredHeight(1000), c.preferredHeight) << c.content;
        EXPECT_EQ(viewport.getHorizontalScrollBar().isVisible(), c.horizontal) << c.content;
        EXPECT_EQ(viewport.getVerticalScrollBar().isVisible(), c.vertical) << c.content;
    }
}

TEST_F(Page, PicturesComeFromTheFolderOfTheirDefinition) {
    files.write("parts/back.png", encodedImage(plainImage(10, 10, juce::Colours::green)));
    files.write("parts/panel.json",
                definitionsFile({{"Panel", definition({}, {{"backgroundData", background("", "back.png")}})}})
                    .dump());
    show(pageFile({{"Main", definition({child("Panel", "panel")})}}, {tab("Main")},
                  importing({"parts/panel.json"})),
         2.0f);
    EXPECT_TRUE(snapshotOf(window).getPixelAt(15, 15) == juce::Colours::green);
    EXPECT_EQ(snapshotOf(window).getPixelAt(25, 25).getARGB(), 0xFF202020);
}

TEST_F(Page, AControlIsActiveWhileItAndAllAboveItShow) {
    const auto gate = model.add("Gate");
    const json panel =
        withBounds(child("Panel", "panel", "0 0 10 10", "Gate"), {{"showWhenDataModelInvalid", "Hide"}});
    juce::Viewport& viewport =
        show(pageFile({{"Main", definition({panel})}, {"Panel", definition({child("Focus", "leaf")})}}));
    const ConnectableComponent& leaf = control("leaf");
    EXPECT_TRUE(ScriptableContainer::allowsModifierDrag(leaf));
    for (const bool shows : {false, true}) {
        gate->changeValidity(shows);
        EXPECT_EQ(leaf.active.get(), shows);
    }
    viewport.setVisible(false);
    EXPECT_FALSE(leaf.active.get());
}

TEST_F(Page, APanelIsBuiltWhenItIsFirstVisible) {
    const auto gate = model.add("Gate"), other = model.add("Other");
    gate->changeValidity(false);
    const auto gated = [](const char* type, const char* handle) {
        return withBounds(child(type, type, "0 0 100 50", handle), {{"showWhenDataModelInvalid", "Hide"}});
    };
    show(pageFile({{"Main", definition({gated("Outer", "Gate")})},
                   {"Outer", definition({gated("Inner", "Other")})},
                   {"Inner", definition({child("Focus", "leaf")})}}));
    EXPECT_EQ(findDescendant(window, "Inner"), nullptr);
    other->changeValidity(false);
    gate->changeValidity(true);
    EXPECT_EQ(findDescendant(window, "leaf"), nullptr);
    for (const bool shows : {true, false, true}) {
        other->changeValidity(shows);
        EXPECT_EQ(control("leaf").active.get(), shows);
        EXPECT_EQ(control("Inner").getNumChildComponents(), 1);
    }
}

TEST_F(Page, OnlyOverlaysKeepTheHardwareFocusAndTheyRunTheirActions) {
    const auto element = model.add("Switch");
    const json closing = patched(action("Toggle Switch"), {{"version", 1}, {"onAction", "Focus Lost"}});
    show(pageFile({{"Main", definition({child("Knob", "knob", "0 0 50 50", "Switch"),
                                        child("KnobOverlay", "overlay", "0 0 1280 800", "Switch",
                                              onPress(closing))})}}));
    EXPECT_FALSE(findDescendant<HWFocusable>(control("knob"))->canGrabFocus);
    EXPECT_TRUE(findDescendant<HWFocusable>(control("overlay"))->canGrabFocus);
    dynamic_cast<TouchConnectableOverlay&>(control("overlay")).runCloseActions();
    EXPECT_EQ(element->takeLog(), "begin, set, end");
}

TEST(PageHandles, OneThatDoublesAtEveryLevelStaysShort) {
    HandleRemapping doubling, inForce;
    doubling.addPattern("**");
    doubling.table = {{"Data", "Data"}};
    for (int level = 0; level <= 8; ++level) {
        inForce = HandleRemapping(inForce, doubling, 0);
        ASSERT_LE(inForce.remap("Data").length(), 1024);
        EXPECT_EQ(inForce.remap("Data") == "Invalid", level == 8) << level;
    }
}

TEST_F(PointerFocus, FollowsTheMouseAndEndsWhenThePageHides) {
    EXPECT_EQ(container->getBounds().toString(), "0 0 110 70");
    window.moveTo(window.centreOf(control("a")));
    EXPECT_EQ(framed(), "a");
    window.moveTo(window.centreOf(control("b")));
    EXPECT_EQ(framed(), "b");
    container->setVisible(false);
    EXPECT_EQ(framed(), "");
}

TEST_F(PointerFocus, IsCollectedAgainWhenANodeStopsAcceptingIt) {
    std::static_pointer_cast<TestElement>(model.getElement("Other"))->changeValidity(false);
    EXPECT_TRUE(window.runUntil([&] {
        window.moveTo(window.centreOf(control("b")));
        EXPECT_EQ(framed(), "");
        window.moveTo(window.centreOf(control("a")));
        return framed() == "a";
    }));
    std::static_pointer_cast<TestElement>(model.getElement("Data"))->changeValidity(false);
    container.reset();  // with the collection pending
    window.runFor(5);
}
