/*
 * Plays the host of a plugin while a pointer drags the attack handle of an envelope bound to it.
 * The fixture listens to the plugin's parameters and writes the callbacks of each one into a
 * string, so that a test can compare a whole gesture at once. The drag runs at three page scales,
 * because pointer steps are in window pixels while the handle moves in scaled page coordinates.
 */
#include "tests/support/ui/TestWindow.h"
#include "tests/ui/binding/plugin/BoundPlugin.h"
#include "ui/assets/PageAssets.h"
#include "ui/touch/envelope/TouchConnectableEnvelope.h"

namespace Zel {
namespace {

// An "ADSR" on the first operator's envelope, on a page with the given scale.
struct OperatorEnvelope : HeadlessGui,
                          BoundPlugin,
                          testing::WithParamInterface<float>,
                          juce::AudioProcessorParameter::Listener {
    OperatorEnvelope() {
        TouchConnectableEnvelope::Data data;
        data.envelopeType = TouchEnvelope::Type::ADSR;
        data.envelopeStyle = TouchEnvelope::Style::WithoutHeader;
        data.handleWidth = data.handleHeight = 36;
        data.forceHideShapeHandles = true;
        ResolvedHandles handles;
        for (const char* name : {"Attack", "Decay", "Sustain", "Release"})
            handles.add(name, model->getElement("Parameter " + juce::String(indexOf(name))));
        BoundsData bounds;
        bounds.bounds = {20, 20, 416, 208};
        PageAssets assets(nullptr);
        page.addChildComponent(control.emplace(bounds, data, assets, handles));
        page.setTransform(juce::AffineTransform::scale(GetParam()));
        window.show(page, {500, 300});
        for (auto* each : plugin.getParameters()) each->addListener(this);
    }
    ~OperatorEnvelope() override {
        for (auto* each : plugin.getParameters()) each->removeListener(this);
    }

    // The search has no upper bound, so the stage has to exist as a parameter named like "Op 1
    // Attack".
    int indexOf(const juce::String& stage) {
        int index = 0;
        while (parameter(index).getName(100) != "Op 1 " + stage) ++index;
        return index;
    }
    // The first callback creates the map entry, so a parameter that was not touched has none.
    void parameterValueChanged(int index, float) override { seen[index] += "v"; }
    void parameterGestureChanged(int index, bool starts) override { seen[index] += starts ? "(" : ")"; }
    const TouchDraggable& attackHandle() {
        return findDescendant<TouchEnvelope>(page)->getHandle(TouchEnvelope::HandleId::Attack);
    }

    TestWindow window;
    juce::Component page;
    std::optional<TouchConnectableEnvelope> control;
    std::map<int, std::string> seen;  // by the host, for each parameter
};

TEST_P(OperatorEnvelope, AHandleStaysUnderThePointerAndTheHostSeesOneGesture) {
    const int attack = indexOf("Attack");
    parameter(attack).setValue(0.25f);
    settle();
    EXPECT_EQ(attackHandle().getX(), 22);
    // The handle has followed the new value, but the control must not send that value back to the
    // host.
    EXPECT_TRUE(seen.empty());

    auto pointer = window.centreOf(attackHandle());
    window.press(pointer);
    for (int step = 0; step < 3; ++step) {
        window.dragTo(pointer += {8, 0});
        // Settling after each step gives each one its own value callback.
        settle();
        // The tolerance is one pixel at scales 0.5 and 1, and two at scale 2.
        EXPECT_NEAR(window.centreOf(attackHandle()).x, pointer.x, std::ceil(GetParam()));
    }
    window.release();
    EXPECT_TRUE(runUntil([&] {
        settle();
        return seen[attack].ends_with(")");
    }));
    // One begin, three values and one end, and no entry for another parameter.
    EXPECT_EQ(seen, (std::map<int, std::string>{{attack, "(vvv)"}}));
}

INSTANTIATE_TEST_SUITE_P(Scales, OperatorEnvelope, testing::Values(0.5f, 1.0f, 2.0f));

}  // namespace
}  // namespace Zel
