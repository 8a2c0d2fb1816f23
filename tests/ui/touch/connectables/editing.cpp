#include <regex>

#include "tests/ui/touch/connectables/ControlBench.h"
#include "ui/binding/plugin/PluginNumericInputDisplayData.h"
#include "ui/touch/connectables/classic/ConnectableButton.h"
#include "ui/touch/connectables/classic/ConnectableComboBox.h"
#include "ui/touch/connectables/classic/ConnectableEditNumberSlider.h"
#include "ui/touch/connectables/classic/ConnectableKnob.h"
#include "ui/touch/connectables/controls/TouchConnectableButton.h"
#include "ui/touch/connectables/controls/TouchConnectableComboBox.h"
#include "ui/touch/connectables/controls/TouchConnectableKnob.h"
#include "ui/touch/connectables/controls/TouchConnectableSlider.h"
#include "ui/touch/connectables/displays/ConnectableXYPad.h"
#include "ui/touch/connectables/overlays/TouchConnectableKnobOverlay.h"
#include "ui/touch/connectables/overlays/TouchConnectableNumericOverlay.h"

using namespace Zel;

namespace {

// A control that a drag from the point, up and to the right, writes to.
struct DraggedControl {
    const char* name;
    std::function<void(ControlBench&)> add;
    TestWindow::Point from{30, 70};
};

template <class Control>
DraggedControl dragged(const char* name, std::function<void(typename Control::Data&)> setUp,
                       TestWindow::Point from = {30, 70}) {
    const auto add = [setUp](ControlBench& bench) {
        typename Control::Data data;
        setUp(data);
        const bool isOverlay = std::is_base_of_v<TouchConnectableOverlay, Control>;
        bench.add<Control>(data, isOverlay ? bench.window.getLocalBounds() : ControlBench::Area(100, 100));
    };
    return {name, add, from};
}

// None of the pictures exists.
std::vector<DraggedControl> draggedControls() {
    const auto asItIs = [](auto&) {};
    const auto hold = [](auto& data) {
        data.gestureBehaviour = ButtonGestureBehaviour::Hold;
        data.onImage = "on";
    };
    std::vector<DraggedControl> list{
        dragged<ConnectableKnob>("GuiKnob", [](auto& data) { data.filmStrip = "strip"; }),
        dragged<ConnectableButton>("GuiButton", asItIs),
        dragged<ConnectableButton>("GuiButton, held", hold),
        dragged<ConnectableEditNumberSlider>("EditNumberSlider", asItIs),
        dragged<ConnectableXYPad>("XYPad", [](auto& data) { data.yPositionHandle = "Other"; }),
        dragged<TouchConnectableButton>("Button", asItIs),
        dragged<TouchConnectableButton>("Button, held", hold),
        dragged<TouchConnectableNumericOverlay>("NumericOverlay", asItIs, {300, 400}),
    };
    for (int type = 0; type < 6; ++type)
        list.push_back(dragged<TouchConnectableKnob>(
            "Knob", [=](auto& data) { data.knobType = decltype(data.knobType)(type); }));
    for (int type = 0; type < 4; ++type)
        list.push_back(dragged<TouchConnectableSlider>(
            "Slider", [=](auto& data) { data.sliderType = decltype(data.sliderType)(type); }));
    for (int type = 0; type < 8; ++type)
        list.push_back(dragged<TouchConnectableKnobOverlay>(
            "KnobOverlay", [=](auto& data) { data.overlayType = decltype(data.overlayType)(type); },
            {500, 300}));
    return list;
}

void forEachDraggedControl(const std::function<void(ControlBench&, const DraggedControl&)>& check) {
    const HeadlessGui gui;
    for (const DraggedControl& control : draggedControls()) {
        SCOPED_TRACE(control.name);
        ControlBench bench;
        bench.otherElements["Other"] = nullptr;
        check(bench, control);
    }
}

void operate(ControlBench& bench, const DraggedControl& control) {
    // During a drag a JUCE button asks the system for the pointer, and the test window can't move that.
    if (findDescendant<juce::Button>(bench.window))
        bench.window.click(control.from);
    else
        bench.window.drag(control.from, control.from.translated(30, -30));
}

void describeNumbers(TestElement& element) {
    element.numericInputData = std::make_shared<PluginNumericInputDisplayData>(element);
}

}  // namespace

TEST(WritingControls, ADragIsOneGestureAndAutomationWritesNothing) {
    forEachDraggedControl([](ControlBench& bench, const DraggedControl& control) {
        control.add(bench);
        bench.element->automate(0.333);
        bench.element->changeRange({0.0, 0.25});
        bench.element->changeRange({0.0, 1.0});
        bench.element->changeValue(0.2);
        HeadlessGui::runFor(1);
        EXPECT_EQ(bench.element->takeLog(), "");

        operate(bench, control);
        const std::string log = bench.element->takeLog();
        EXPECT_TRUE(std::regex_match(log, std::regex("begin(, set)+, end"))) << log;
        EXPECT_GT(bench.element->value, 0.2);
    });
}

TEST(WritingControls, DestructionDuringADragEndsTheGesture) {
    forEachDraggedControl([](ControlBench& bench, const DraggedControl& control) {
        control.add(bench);
        bench.window.press(control.from);
        bench.window.dragTo(control.from.translated(20, -20));
        const bool wasOpen = bench.element->gestureActive;
        bench.element->takeLog();
        bench.controls.clear();
        bench.window.release();
        EXPECT_EQ(bench.element->takeLog(), wasOpen ? "end" : "");
        EXPECT_EQ(bench.closings, 0);
    });
}

TEST(WritingControls, AChangeMayDestroyItsControl) {
    forEachDraggedControl([](ControlBench& bench, const DraggedControl& control) {
        control.add(bench);
        RecordingListener listener(bench.element);
        listener.onChange = [&] { bench.controls.clear(); };
        operate(bench, control);
        EXPECT_TRUE(bench.controls.empty());
        EXPECT_FALSE(bench.element->gestureActive);
    });
}

TEST(WritingControls, WorkWithoutAnElementOrPictures) {
    forEachDraggedControl([](ControlBench& bench, const DraggedControl& control) {
        bench.element = nullptr;
        control.add(bench);
        bench.window.drag(control.from, control.from.translated(30, -30));
        bench.window.doubleClick(control.from);
        snapshotOf(*bench.controls.back());
    });
}

TEST_F(Controls, AKnobShowsAnyRangeKeepsToItsStepsAndResetsInAGesture) {
    element = TestElement::make(64.0, {0.0, 127.0});
    element->fineIncrement = 1.0;
    element->defaultValue = 100.0;
    ConnectableKnobData data;
    data.sensitivityScale = 2;
    auto& knob = *findDescendant<juce::Slider>(add<ConnectableKnob>(data, {0, 200, 100, 100}));
    EXPECT_EQ(knob.getValue(), 64.0);
    window.drag({50, 250}, {50, 150});
    EXPECT_EQ(element->value, 89.0);  // a fifth of the range further

    element->takeLog();
    window.holdModifiers(juce::ModifierKeys::altModifier);
    window.click(knob);
    EXPECT_TRUE(window.runUntil([&] { return element->value == 100.0; }));
    EXPECT_EQ(element->takeLog(), "begin, set, end");

    element->changeRange({5.0, 5.0});
    EXPECT_EQ(knob.getValue(), 0.0);
    EXPECT_EQ(knob.getMaximum(), 1.0);
    for (const int scale : {0, -3, INT32_MAX}) {
        data.sensitivityScale = scale;
        EXPECT_GE(findDescendant<juce::Slider>(add<ConnectableKnob>(data))->getMouseDragSensitivity(), 250);
    }
}

TEST_F(Controls, OneButtonOfAGroupIsLit) {
    pictures->images = {{"on", plainImage(50, 50, juce::Colours::red)},
                        {"off", plainImage(50, 50, juce::Colours::blue)}};
    const auto addGroup = [&]<class Button>(int y) {
        typename Button::Data data;
        data.onImage = "on";
        data.offImage = "off";
        data.numButtonsInGroup = 3;
        for (data.buttonId = 0; data.buttonId < 3; ++data.buttonId)
            add<Button>(data, {50 * data.buttonId, y, 50, 50});
    };
    addGroup.operator()<ConnectableButton>(0);
    addGroup.operator()<TouchConnectableButton>(50);
    const auto litButtons = [&] {
        std::string lit;
        for (const auto& button : controls)
            lit += snapshotOf(*button).getPixelAt(25, 25) == juce::Colours::red ? '1' : '0';
        return lit;
    };
    window.click({75, 75});
    window.click({75, 75});
    EXPECT_EQ(litButtons(), "010010");
    window.click({125, 25});
    window.click({125, 25});
    EXPECT_EQ(litButtons(), "001001");
    EXPECT_EQ(element->writes, (std::vector{0.5, 0.5, 1.0, 1.0}));

    element->writable = false;
    window.click({25, 75});
    EXPECT_EQ(litButtons(), "001001");
    element->changeValidity(false);
    EXPECT_EQ(litButtons(), "000000");
}

TEST_F(Controls, AHeldSwitchTogglesOnlyWhenReleasedInside) {
    ConnectableButtonData classic;
    TouchConnectableButtonData touch;
    classic.gestureBehaviour = touch.gestureBehaviour = ButtonGestureBehaviour::Hold;
    add<ConnectableButton>(classic);
    add<TouchConnectableButton>(touch, {100, 0, 100, 100});
    for (const int x : {50, 150}) {
        window.drag({x, 50}, {x, 300});
        EXPECT_EQ(element->takeLog(), "begin, end");
        window.click({x, 50});
        window.click({x, 50});
        EXPECT_EQ(element->takeLog(), "begin, set, end, begin, set, end");
        EXPECT_EQ(std::exchange(element->writes, {}), (std::vector{1.0, 0.0}));
    }
}

TEST_F(Controls, ComboBoxesListTheStepsAndWriteAChoiceInOneGesture) {
    element = TestElement::makeChoice({"Saw", "Square", "", "Noise"}, 3.0);
    auto& classic = *findDescendant<juce::ComboBox>(add<ConnectableComboBox>());
    auto& touch = *findDescendant<TouchComboBoxBase>(add<TouchConnectableComboBox>());
    EXPECT_EQ(classic.getSelectedId(), 4);
    EXPECT_EQ(touch.getSelectedText(), "Noise");
    EXPECT_EQ(touch.getMenu()->root->name, "TEST");

    classic.setSelectedId(2, juce::sendNotificationSync);
    EXPECT_EQ(touch.getSelectedText(), "Square");
    touch.stepBy(1);
    EXPECT_EQ(touch.getSelectedText(), "-");
    EXPECT_EQ(element->writes, (std::vector{1.0, 2.0}));
    EXPECT_EQ(element->takeLog(), "begin, set, end, begin, set, end");

    int textsAsked = 0;
    element->textForValue = [&](double value) { return ++textsAsked, juce::String(value); };
    element->automate(1.0);
    EXPECT_EQ(textsAsked, 2 * 4 + 1);  // one refill each
    EXPECT_EQ(classic.getText(), "1");

    element->fineIncrement = 2e-9;
    element->automate(0.0);
    EXPECT_EQ(classic.getNumItems(), 0);
    EXPECT_EQ(touch.getMenu()->getNumItems(), 0);
    EXPECT_EQ(element->takeLog(), "");
    controls.clear();
}

TEST_F(Controls, TypedNumbersAreFilteredClampedAndHandedOnWithTheirUnit) {
    juce::String parsed;
    element->textForValue = [](double value) { return juce::String(20.0 + 19980.0 * value, 1) + " Hz"; };
    element->valueForText = [&](const juce::String& text) { return parsed = text, 0.5; };
    describeNumbers(*element);
    ConnectableEditNumberSliderData data;
    data.editable = true;
    data.textStyle.font.height = 15.0f;  // JUCE 8 finds no line in a text without height
    const auto& field = add<ConnectableEditNumberSlider>(data);

    const std::pair<const char*, const char*> cases[] = {
        {"440", "440 Hz"},       {"5", "20.0 Hz"},    {"-9x9", "99 Hz"}, {"30000", "3000 Hz"},
        {"31.2.56", "31.25 Hz"}, {"31,5", "31.5 Hz"}, {"", ""},          {".", ""}};
    for (const auto& [typed, expected] : cases) {
        typeNumber({50, 50}, typed);
        EXPECT_EQ(std::exchange(element->writes, {}).empty() ? "" : parsed, expected) << typed;
        EXPECT_EQ(labelTextOf(field), "10010.0 Hz");
    }

    // The caret counts, automation doesn't interrupt, and an element without a parser is taken to be linear.
    element->valueForText = nullptr;
    window.doubleClick(field);
    window.type("9000");
    element->automate(0.1);
    window.pressKey(juce::KeyPress(juce::KeyPress::homeKey));
    element->takeLog();
    window.type("1");
    window.pressKey(juce::KeyPress(juce::KeyPress::returnKey));
    window.runUntil([&] { return !findDescendant<juce::TextEditor>(field); });
    EXPECT_DOUBLE_EQ(element->value, 18980.0 / 19980.0);
    EXPECT_EQ(element->takeLog(), "begin, set, end");
    window.doubleClick(field);
    controls.clear();  // with the editor open
}

TEST_F(Controls, APadMovesItsHandleAndLeavesAnAxisWithoutRoomAlone) {
    const auto y = TestElement::make();
    otherElements["yPositionHandle"] = y;
    pictures->images["handle"] = plainImage(20, 20, juce::Colours::red);
    ConnectableXYPadData data;
    data.image = "handle";
    auto& pad = add<ConnectableXYPad>(data);
    window.click({60, 60});
    EXPECT_EQ(element->value, 0.625);
    EXPECT_EQ(y->value, 0.375);
    EXPECT_EQ(snapshotOf(pad).getPixelAt(50, 50), juce::Colours::red);
    EXPECT_NE(snapshotOf(pad).getPixelAt(49, 49), juce::Colours::red);

    bounds.boundsType = BoundsData::BoundsType::Relative;
    bounds.relativeBounds = "200, 0, 300, 20";
    add<ConnectableXYPad>(data);
    y->takeLog();
    window.click({230, 10});
    EXPECT_EQ(element->value, 0.25);
    EXPECT_EQ(y->takeLog(), "begin, end");
}

TEST_F(Controls, AValueKnobIsFilledByALabelOnItsOwnHandle) {
    TouchConnectableKnobData data;
    data.knobType = TouchConnectableKnobData::KnobType::ValueSlider;
    data.handleName = "Cutoff";
    const auto& label =
        *findDescendant<TouchConnectableLabel>(add<TouchConnectableKnob>(data, {200, 300, 80, 40}));
    element->changeValue(0.25);
    EXPECT_EQ(label.getBounds(), Area(80, 40));
    EXPECT_TRUE(label.isShowing());
    EXPECT_EQ(labelTextOf(label), "0.25");
}

TEST_F(Controls, ALegacySliderHasTheNameAsHeaderAndSpansHalfItsWidth) {
    const auto& header = *findDescendant<ControlWithHeader>(add<TouchConnectableSlider>({}, {400, 100}));
    element->setName("Cutoff");
    EXPECT_EQ(header.getHeaderText(), "CUTOFF");
    window.drag({100, 50}, {200, 50});
    EXPECT_NEAR(element->value, 0.5, 1e-9);
}
