#include "tests/ui/touch/connectables/ControlBench.h"
#include "ui/binding/plugin/PluginNumericInputDisplayData.h"
#include "ui/touch/connectables/overlays/TouchConnectableKnobOverlay.h"
#include "ui/touch/connectables/overlays/TouchConnectableMenuOverlay.h"
#include "ui/touch/connectables/overlays/TouchConnectableNumericOverlay.h"
#include "ui/touch/connectables/overlays/TouchConnectableTextEditorOverlay.h"

using namespace Zel;

namespace {

struct Overlays : Controls {
    Overlays() {
        elsewhere.setWantsKeyboardFocus(true);
        window.show(elsewhere, {1, 1});
    }

    const Area screen{1280, 800};
    juce::Component elsewhere;
};

struct LettersAndSpaces final : ElementInterface::NameSetterDataInterface {
    juce::String getAllowedCharacters() const override { return "Kkyt "; }
    bool allowsEmptyName() const override { return false; }
    bool trimsWhitespace() const override { return true; }
    juce::String filterNewText(juce::TextEditor&, const juce::String& text) override {
        return text.retainCharacters(getAllowedCharacters());
    }
};

}  // namespace

TEST(TouchConnectableOverlay, RunsItsCloseActionsInOrderWithoutRecursing) {
    NullOverlaySupport support;
    std::unique_ptr<TouchConnectableOverlay> overlay;
    std::string log;
    const OverlayActionList actions{
        {1, [&](auto*) { log += 'a', overlay->runCloseActions(); }},
        {0, [&](auto*) { log += 'b'; }},
        {1, nullptr},
        {1, [&](auto*) { log.size() > 1 ? overlay.reset() : void(); }},
        {1, [&](auto*) { log += 'c'; }},
    };
    overlay = std::make_unique<TouchConnectableOverlay>(actions, support);
    overlay->runCloseActions();
    overlay->runCloseActions();
    EXPECT_EQ(log, "acac");
    EXPECT_FALSE(overlay);
}

TEST_F(Overlays, AMenuTicksTheValueWritesAChoiceAndClosesOnce) {
    element = TestElement::makeChoice({"Saw", "Square", "Sine", "Noise"}, 3.0);
    auto& list = *findDescendant<TouchList>(add<TouchConnectableMenuOverlay>({}, screen));
    EXPECT_TRUE(list.getRow(3)->isTicked());
    snapshotOf(window, "menu-overlay");
    tap({"Square"});
    elsewhere.grabKeyboardFocus();
    EXPECT_EQ(element->takeLog(), "begin, set, end");
    EXPECT_EQ(element->value, 1.0);
    EXPECT_TRUE(list.getRow(1)->isTicked());
    EXPECT_EQ(closings, 1);

    controls.clear();
    findDescendant<TouchList>(add<TouchConnectableMenuOverlay>({}, screen))->grabKeyboardFocus();
    elsewhere.grabKeyboardFocus();
    EXPECT_EQ(element->takeLog(), "");
    EXPECT_EQ(closings, 2);

    findDescendant<TouchList>(window)->grabKeyboardFocus();
    controls.clear();
    EXPECT_EQ(closings, 2);
}

TEST_F(Overlays, AMenuWithoutItemsWritesNothing) {
    element->fineIncrement = 1e-9;
    EXPECT_EQ(findDescendant<TouchList>(add<TouchConnectableMenuOverlay>({}, screen))->getNumRows(), 0);
    element->valid = false;
    findDescendant<TouchMenuOverlay>(add<TouchConnectableMenuOverlay>({}, screen))->menuResult.emit(0);
    EXPECT_EQ(element->takeLog(), "");
    EXPECT_EQ(closings, 1);
}

TEST_F(Overlays, TheKeyboardRenamesByTheElementsRules) {
    element->renamable = true;
    element->nameSetterData = std::make_shared<LettersAndSpaces>();
    auto& overlay = add<TouchConnectableTextEditorOverlay>({}, {1280, 800});
    EXPECT_TRUE(overlay.isAvailable());
    const auto shownKey = [&](const char* name) { return snapshotOf(*findDescendant(overlay, name)); };
    const auto brightPixels = [](const juce::Image& image) {
        int count = 0;
        for (int y = 0; y < image.getHeight(); ++y)
            for (int x = 0; x < image.getWidth(); ++x) count += image.getPixelAt(x, y).getBrightness() > 0.6f;
        return count;
    };
    EXPECT_GT(brightPixels(shownKey("DO IT")), 20);
    snapshotOf(window, "rename-overlay");

    tap({"Space", "DO IT"});  // replaces the selected name with a blank one
    EXPECT_EQ(element->takeLog(), "");
    window.type("K9");
    tap({"y", "t", "DO IT"});
    EXPECT_EQ(element->name, "Kyt");
    EXPECT_EQ(closings, 2);

    window.type("t");
    window.click({300, 50});
    EXPECT_EQ(element->takeLog(), "rename");
    controls.clear();
    EXPECT_EQ(closings, 3);
}

TEST_F(Overlays, TheKeyboardClosesWithoutRenamingWhenItsFieldLosesTheFocus) {
    element->renamable = true;
    auto& overlay = add<TouchConnectableTextEditorOverlay>({}, {1280, 800});
    findDescendant<juce::TextEditor>(overlay)->grabKeyboardFocus();
    window.type("New");
    elsewhere.grabKeyboardFocus();
    EXPECT_EQ(closings, 1);
    EXPECT_EQ(element->takeLog(), "");
}

TEST_F(Overlays, TheKeypadsNumberReachesTheElementThroughItsText) {
    element->textForValue = [](double value) {
        return juce::String(juce::roundToInt(500.0 * value)) + " ms";
    };
    element->valueForText = [](const juce::String& text) {
        return text.endsWith(" ms") ? text.getDoubleValue() / 500.0 : 0.0;
    };
    element->numericInputData = std::make_shared<PluginNumericInputDisplayData>(*element);
    add<TouchConnectableNumericOverlay>({}, screen);
    tap({"2", "5"});
    element->automate(0.1);
    snapshotOf(window, "numeric-overlay");
    tap({"0", "DO IT"});
    EXPECT_EQ(element->value, 0.5);
    EXPECT_EQ(element->takeLog(), "begin, set, end");
    elsewhere.grabKeyboardFocus();
    EXPECT_EQ(closings, 1);
    window.click({300, 50});
    EXPECT_EQ(closings, 2);
}

TEST_F(Overlays, AVolumeFaderResetsInAGestureAndClosesOnEnter) {
    TouchConnectableKnobOverlayData data;
    data.overlayType = TouchConnectableKnobOverlayData::OverlayType::FaderCapVolume;
    auto& fader = *findDescendant<TouchSliderOverlay>(add<TouchConnectableKnobOverlay>(data, screen));
    window.doubleClick(fader);
    EXPECT_NEAR(element->value, 0.7079458, 1e-7);
    EXPECT_TRUE(element->takeLog().ends_with("begin, set, end"));
    fader.handleCommand(5);
    fader.handleCommand(HWCommand::enter);
    EXPECT_EQ(element->takeLog(), "");
    EXPECT_EQ(closings, 1);

    controls.clear();
    EXPECT_EQ(
        findDescendant<ControlWithHeader>(add<TouchConnectableKnobOverlay>({}, screen))->getHeaderText(),
        "Test");
    snapshotOf(window, "knob-overlay");
}
