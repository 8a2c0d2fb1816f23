#include "tests/ui/binding/plugin/BoundPlugin.h"
#include "tests/ui/touch/connectables/ControlBench.h"
#include "ui/touch/connectables/classic/ConnectableEditNumberSlider.h"
#include "ui/touch/connectables/controls/TouchConnectableKnob.h"
#include "ui/touch/connectables/overlays/TouchConnectableNumericOverlay.h"

using namespace Zel;

namespace {

// The window comes first, because it starts JUCE without a display.
struct ControlsOnThePlugin : ControlBench, BoundPlugin {
    ~ControlsOnThePlugin() override {
        controls.clear();
        otherElements.clear();
    }

    void bindTo(int index) { otherElements["Data"] = model->getElement("Parameter " + juce::String(index)); }
};

}  // namespace

TEST_F(ControlsOnThePlugin, AKnobMovesItsParameterAndAutomationMovesKnobAndLabel) {
    bindTo(cutoff);
    const auto& knob = *findDescendant<TouchSliderBase>(add<TouchConnectableKnob>());
    TouchConnectableLabelData data;
    data.type = TouchConnectableLabelData::LabelType::Value;
    const auto& label = add<TouchConnectableLabel>(data, {200, 0, 100, 20});
    parameter(cutoff).setValueNotifyingHost(1.0f);
    settle();

    window.drag({50, 20}, {50, 70});
    settle();
    EXPECT_NEAR(parameter(cutoff).getValue(), 0.5f, 1e-6f);
    EXPECT_EQ(labelTextOf(label).removeCharacters(" "), "632Hz");

    parameter(cutoff).setValueNotifyingHost(0.0f);
    EXPECT_TRUE(window.runUntil([&] { return settle(), knob.getValue() == 0.0; }));
    EXPECT_EQ(labelTextOf(label).removeCharacters(" "), "20.0Hz");
}

TEST_F(ControlsOnThePlugin, TypedNumbersCountInTheUnitOfTheRangesStart) {
    struct Case {
        int index;
        const char *typed, *shown;
    };
    constexpr int level = 13, ratio = 14, fine = 15, decay = 20, pan = 23;
    const Case cases[] = {{decay, "250", "250ms"}, {decay, "2500", "2.50s"},  {cutoff, "440", "440Hz"},
                          {cutoff, "5", "20.0Hz"}, {level, "-12", "-12.0dB"}, {fine, "-7.5", "-7.5cent"},
                          {pan, "-25", "L25"},     {ratio, "2.0", "2"}};
    ConnectableEditNumberSliderData data;
    data.editable = true;
    for (const Case& c : cases) {
        controls.clear();
        bindTo(c.index);
        const auto& field = add<ConnectableEditNumberSlider>(data);
        typeNumber({50, 50}, c.typed);
        settle();
        EXPECT_EQ(labelTextOf(field).removeCharacters(" "), c.shown);
    }
}

TEST_F(ControlsOnThePlugin, TheKeypadOfAPanCountsToTheLeftToo) {
    constexpr int pan = 23;
    bindTo(pan);
    add<TouchConnectableNumericOverlay>({}, {1280, 800});
    tap({"2", "5", "-/+", "DO IT"});
    settle();
    EXPECT_EQ(plugin.getFacade().getParameterText(pan).trim(), "L 25");
}
