#include "ui/touch/buttons/TouchDrawableToggleButton.h"

namespace Zel {

class TouchDrawableToggleButton::PressedStateWithTriggerOnPress final : public TouchButtonState {
public:
    using TouchButtonState::TouchButtonState;

    void enter() override {
        auto& toggle = static_cast<TouchDrawableToggleButton&>(button);
        toggle.changeByUser(!toggle.getValue());
    }
    void mouseUp(const juce::MouseEvent&) override { finished.emit(); }
};

// On for as long as it is held.
class TouchDrawableToggleButton::PressedStateWithMomentToggle final : public TouchButtonState {
public:
    using TouchButtonState::TouchButtonState;

    void enter() override { static_cast<TouchDrawableToggleButton&>(button).changeByUser(true); }
    void mouseUp(const juce::MouseEvent&) override {
        const SafePointer<Component> alive(&button);
        static_cast<TouchDrawableToggleButton&>(button).changeByUser(false);
        if (alive) finished.emit();
    }
};

class TouchDrawableToggleButton::PressedStateWithTriggerOnRelease final
    : public TouchButtonPressedStateWithTriggerOnRelease {
    using TouchButtonPressedStateWithTriggerOnRelease::TouchButtonPressedStateWithTriggerOnRelease;

    void trigger() override {
        auto& toggle = static_cast<TouchDrawableToggleButton&>(button);
        if (!toggle.isLatched()) toggle.changeByUser(!toggle.getValue());
    }
};

TouchDrawableToggleButton::TouchDrawableToggleButton(const juce::String& name, Look normal, Look pressed,
                                                     std::function<void(bool)> onValueChanged,
                                                     bool staysOnWhenPressed)
    : TouchDrawableButtonBase(name, std::move(normal), std::move(pressed)),
      onValueChanged(std::move(onValueChanged)),
      staysOnWhenPressed(staysOnWhenPressed) {
    setPressedState(TriggerMode::OnRelease, std::make_unique<PressedStateWithTriggerOnRelease>(*this));
    setPressedState(TriggerMode::OnPress, std::make_unique<PressedStateWithTriggerOnPress>(*this));
    setPressedState(TriggerMode::Momentary, std::make_unique<PressedStateWithMomentToggle>(*this));
    setPressedState(TriggerMode::NoTrigger, std::make_unique<TouchButtonPressedStateNoTrigger>(*this));
    for (auto* start : {&focusGainedSignal, &pressedSignal})
        start->connect(this, [this] { gestureActive.set(true); });
    for (auto* end : {&focusLostSignal, &clickedSignal})
        end->connect(this, [this] { gestureActive.set(false); });
}

TouchDrawableToggleButton::TouchDrawableToggleButton(const juce::String& text,
                                                     std::function<void(bool)> onValueChanged,
                                                     bool staysOnWhenPressed)
    : TouchDrawableToggleButton(
          text,
          std::make_unique<TouchTextImageComponent>(text, BackgroundStyle::RoundedOutline,
                                                    TouchPalette::grey42, TouchPalette::grey42,
                                                    FontStyle::Thin, 16.0f),
          std::make_unique<TouchTextImageComponent>(text, BackgroundStyle::Rounded, TouchPalette::red,
                                                    TouchPalette::white, FontStyle::SemiBold, 16.0f),
          std::move(onValueChanged), staysOnWhenPressed) {}

void TouchDrawableToggleButton::setStaysOnWhenPressed(bool staysOn) {
    staysOnWhenPressed = staysOn;
    updateLook();
}

void TouchDrawableToggleButton::setPlainLook(bool plain) {
    plainLook = plain;
    updateLook();
}

bool TouchDrawableToggleButton::showsPressedLook() const {
    return plainLook ? isDown() : getValue() != isDown() || isLatched();
}

// Not every release is a click, but every release ends the gesture, once the value is written.
void TouchDrawableToggleButton::mouseUp(const juce::MouseEvent& event) {
    const SafePointer<Component> alive(this);
    TouchDrawableButtonBase::mouseUp(event);
    if (alive) gestureActive.set(false);
}

void TouchDrawableToggleButton::changeByUser(bool newValue) {
    const SafePointer<Component> alive(this);
    setValue(newValue, Notification::Send);
    if (alive) callOnValueChanged();
}

void TouchDrawableToggleButton::callOnValueChanged() {
    if (const auto callback = onValueChanged) callback(getValue());  // a copy: the call may delete the button
}

void TouchDrawableToggleButton::click() {
    const SafePointer<Component> alive(this);
    if (isLatched())
        callOnValueChanged();
    else
        changeByUser(!getValue());
    if (alive) TouchDrawableButtonBase::click();
}

void TouchDrawableToggleButton::step(int direction, bool) {
    if ((direction > 0) == getValue()) return;
    gestureActive.set(true);
    click();  // ends the gesture
}

}  // namespace Zel
