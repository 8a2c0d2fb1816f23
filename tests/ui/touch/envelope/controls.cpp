#include <gtest/gtest.h>

#include "tests/support/ui/TestElement.h"
#include "tests/support/ui/TestOverlayHost.h"
#include "tests/support/ui/TestWindow.h"
#include "ui/assets/PageAssets.h"
#include "ui/touch/envelope/TouchConnectableEnvelope.h"
#include "ui/touch/envelope/TouchConnectableEnvelopeOverlay.h"

namespace Zel {
namespace {

using namespace TouchEnvelopeTypes;
using enum HandleId;
using NumberField = TouchNumericEditorWithOverlay<int>;

// Every value has an element at 0.5, under its default handle name.
struct EnvelopeControls : testing::Test {
    EnvelopeControls() {
        for (const EnvelopeValue& value : envelopeValues)
            handles.add(value.defaultHandleName, TestElement::make(0.5));
    }

    template <class Control>
    void build(Type type, juce::Rectangle<float> area, auto&&... overlayArguments) {
        typename Control::Data data;
        data.envelopeType = type;
        data.envelopeName = "Amp";
        data.handleWidth = 60;
        data.handleHeight = 44;
        BoundsData bounds;
        bounds.bounds = area;
        control = std::make_unique<Control>(bounds, data, assets, handles, overlayArguments...);
        window.addChildComponent(*control);
    }
    void showEnvelope(Type type) { build<TouchConnectableEnvelope>(type, {600, 400}); }
    void showOverlay(Type type) {
        const OverlayActionList actions{
            {TouchConnectableOverlay::focusLostKind, [this](auto) { ++closings; }}};
        build<TouchConnectableEnvelopeOverlay>(type, {1280, 800}, actions, support);
    }

    TestElement& element(const char* name) { return static_cast<TestElement&>(*handles.getElement(name)); }
    TouchEnvelope& envelope() { return *findDescendant<TouchEnvelope>(*control); }
    NumberField& field(const char* title) { return *findDescendant<NumberField>(*control, title); }
    void startDrag(HandleId id, TestWindow::Point step) {
        const auto from = window.centreOf(envelope().getHandle(id));
        window.press(from);
        window.dragTo(from + step);
        window.dragTo(from + step * 2);
    }
    // What has been done to all elements, such as "Attack: begin, set, end; ".
    std::string takeLogs() {
        std::string logs;
        for (const EnvelopeValue& value : envelopeValues)
            if (const std::string log = element(value.defaultHandleName).takeLog(); !log.empty())
                logs += value.defaultHandleName + (": " + log + "; ");
        return logs;
    }

    TestWindow window;
    PageAssets assets{nullptr};
    NullOverlaySupport support;
    ResolvedHandles handles;
    int closings = 0;
    std::unique_ptr<ConnectableComponent> control;
};

TEST_F(EnvelopeControls, ThePumperAttackEditsTwoElementsAndItsMarkerNone) {
    showEnvelope(Type::Pumper);
    startDrag(Attack, {10, -20});
    window.release();
    EXPECT_EQ(takeLogs(), "Attack: begin, set, set, end; Depth: begin, set, set, end; ");

    element("CurrentPosition").automate(0.25);
    EXPECT_EQ(envelope().currentPosition.get(), 0.25f);
    envelope().currentPosition.set(0.75f);
    EXPECT_EQ(takeLogs(), "");
}

TEST_F(EnvelopeControls, AGestureEndsWhenTheControlDiesOrTheElementIsInvalid) {
    showEnvelope(Type::ADSR);
    startDrag(Sustain, {0, 10});
    element("Sustain").changeValidity(false);
    window.release();
    startDrag(Release, {10, 0});
    control.reset();
    EXPECT_EQ(takeLogs(), "Sustain: begin, set, set, end; Release: begin, set, set, end; ");
}

TEST_F(EnvelopeControls, AListenerMayDeleteTheControlInMidDrag) {
    showEnvelope(Type::Pumper);
    RecordingListener listener(handles.getElement("Attack"));
    listener.onChange = [&] { control.reset(); };
    startDrag(Attack, {10, 10});
    EXPECT_EQ(takeLogs(), "Attack: begin, set, end; Depth: begin, end; ");
}

TEST_F(EnvelopeControls, TheDecayCountsFromTheEndUnlessAValidElementSaysOtherwise) {
    element("DecayFromEnd").value = 0.0;
    showEnvelope(Type::AD);
    EXPECT_FALSE(envelope().decayFromEnd.get());
    element("DecayFromEnd").changeValidity(false);
    EXPECT_TRUE(envelope().decayFromEnd.get());
}

TEST_F(EnvelopeControls, ElementsAreShownWithoutWritesAndUnchangedOnesRepaintNothing) {
    element("Decay").value = 7.0;
    showEnvelope(Type::ADSR);
    element("Attack").automate(NAN);
    EXPECT_EQ(envelope().getHandle(Attack).getX(), 0);
    window.takeRepaintedArea();
    element("Sustain").automate(0.5);
    EXPECT_TRUE(window.takeRepaintedArea().isEmpty());
    EXPECT_EQ(takeLogs(), "");
}

TEST_F(EnvelopeControls, TheOverlayWrapsEveryEditInAGesture) {
    showOverlay(Type::ADSR);
    EXPECT_EQ(field("ATTACK").getValue(), 64);
    EXPECT_EQ(takeLogs(), "");

    field("ATTACK").setValue(127, Notification::Send);
    EXPECT_EQ(takeLogs(), "Attack: begin, set, end; ");
    EXPECT_EQ(element("Attack").value, 1.0);

    startDrag(Decay, {15, 0});
    window.release();
    EXPECT_EQ(takeLogs(), "Decay: begin, set, set, end; ");
    EXPECT_EQ(float(element("Decay").value), float(field("DECAY").getValue()) / 127.0f);
    EXPECT_TRUE(field("DECAY").hasKeyboardFocus(false));

    startDrag(AttackShape, {15, 0});
    window.release();
    EXPECT_EQ(takeLogs(), "AttackShape: begin, set, end, begin, set, end; ");
}

TEST_F(EnvelopeControls, TheOverlayWritesTheDecayChoice) {
    showOverlay(Type::AD);
    window.click(*findDescendant<TouchRadioButton<bool>>(*control)->getButton(false));
    EXPECT_EQ(takeLogs(), "DecayFromEnd: begin, set, end; ");
    element("Attack").automate(0.25);
    EXPECT_FALSE(envelope().decayFromEnd.get());
}

TEST_F(EnvelopeControls, EveryFieldOfTheOverlayHasAPlaceAndATargetOfItsOwn) {
    constexpr size_t fieldsShown[] = {4, 6, 8, 7, 5, 9, 11, 8, 9, 4};
    for (int index = 0; index < 10; ++index) {
        SCOPED_TRACE(enumNames<Type>[size_t(index)]);
        showOverlay(Type(index));
        snapshotOf(*control, "envelopeOverlay" + juce::String(index));
        std::vector<juce::Rectangle<int>> targets;
        for (juce::Component* child : envelope().getParentComponent()->getChildren()) {
            auto* editor = dynamic_cast<NumberField*>(child);
            if (!editor) continue;
            const TouchTarget& target = *editor->getTouchTarget();
            EXPECT_EQ(target.isVisible(), editor->isVisible());
            if (!editor->isVisible()) continue;
            EXPECT_FALSE(editor->getBounds().isEmpty());
            EXPECT_TRUE(target.getBounds().contains(editor->getBounds()));
            EXPECT_EQ(target.getX(), targets.empty() ? target.getX() : targets.back().getRight());
            targets.push_back(target.getBounds());
        }
        EXPECT_EQ(targets.size(), fieldsShown[index]);
        EXPECT_LE(targets.back().getRight(), 1280);
    }
}

TEST_F(EnvelopeControls, TheFirstPressOnTheBackgroundClosesTheOverlay) {
    showOverlay(Type::Pitch);
    window.click(envelope().getHandle(PitchDecay));
    ASSERT_TRUE(control->hasKeyboardFocus(true));
    EXPECT_EQ(juce::Component::getCurrentlyFocusedComponent()->getName(), "SUSTAIN");
    for (int press = 0; press < 2; ++press) window.click({50, 50});
    control.reset();
    EXPECT_EQ(closings, 1);
}

TEST_F(EnvelopeControls, TheOverlayReportsThatTheFocusHasLeftUnlessAKeypadIsOpen) {
    TestOverlayHost host(window);
    TouchEnvelopeOverlay overlay(host, "Amp", Type::ADSR, 0.0f);
    window.show(overlay, {1280, 800});
    window.setWantsKeyboardFocus(true);
    int reports = 0;
    overlay.focusLeftSignal.connect(&overlay, [&] { ++reports; });
    NumberField& attack = *findDescendant<NumberField>(overlay, "ATTACK");
    window.doubleClick(attack);
    ASSERT_TRUE(host.shown);
    EXPECT_EQ(reports, 0);

    window.click(*findDescendant(*host.shown, "DO IT"));
    attack.grabKeyboardFocus();
    const int before = reports;
    window.grabKeyboardFocus();
    EXPECT_EQ(reports, before + 1);
}

TEST_F(EnvelopeControls, TheTitleBarReportsItsChoiceAndLeavesTheEnvelopeAlone) {
    TouchEnvelopeOverlay overlay(support, "Amp", Type::AHDS, 0.0f);
    window.show(overlay, {1280, 800});
    Property<Type> chosen{Type::Pitch};
    overlay.typeChosen.connect(chosen);
    window.click(*overlay.getTitlebar()->typeChoice.getButton(Type::AD));
    EXPECT_EQ(chosen.get(), Type::AD);
    EXPECT_EQ(overlay.envelope.type.get(), Type::AHDS);

    overlay.envelope.setType(Type::ADSR);
    EXPECT_FALSE(overlay.getTitlebar()->typeChoice.isVisible());
    EXPECT_FALSE(findDescendant<NumberField>(overlay, "HOLD")->isVisible());
    EXPECT_EQ(findDescendant<NumberField>(overlay, "RELEASE")->getX(), 800);
}

}  // namespace
}  // namespace Zel
