#include "ui/touch/buttons/TouchDrawableButtonBase.h"

namespace Zel {

TouchDrawableButtonBase::TouchDrawableButtonBase(const juce::String& name, Look normalLook, Look pressedLook)
    : TouchControl(name), normal(std::move(normalLook)), pressed(std::move(pressedLook)) {
    addAndMakeVisible(*normal);
    addChildComponent(*pressed);
    setHighlightMargins(1, 1, 1, 1);
    outlineThickness = 3.0f;
}

void TouchDrawableButtonBase::press() {
    if (!isEnabled()) return;
    setDownLook(true);
    pressedSignal.emit();
}

void TouchDrawableButtonBase::click() {
    setDownLook(false);
    clickedSignal.emit();
}

void TouchDrawableButtonBase::handleCommand(int command) {
    if (command == HWCommand::enter) click();
}

void TouchDrawableButtonBase::mouseDown(const juce::MouseEvent&) {
    const SafePointer<Component> alive(this);
    pressedSignal.emit();
    if (!alive) return;
    switch (triggerMode) {
        case TriggerMode::OnRelease:
            return setDownLook(true);
        case TriggerMode::OnPress:
        case TriggerMode::Momentary:
            return trigger(true);
        case TriggerMode::NoTrigger:
            return;
    }
}

// The button looks pressed while the finger is on it or on its touch target, and fires if it is lifted there.
void TouchDrawableButtonBase::mouseDrag(const juce::MouseEvent& event) {
    if (triggerMode != TriggerMode::OnRelease) return;
    const bool inside = liesOn(event, this) || liesOn(event, getTouchTarget());
    if (inside && isEnabled())
        setDownLook(true);
    else if (!inside && releasesWhenDraggedOut)
        setDownLook(false);
}

void TouchDrawableButtonBase::mouseUp(const juce::MouseEvent&) {
    const SafePointer<Component> alive(this);
    switch (triggerMode) {
        case TriggerMode::OnRelease:
            if (isDown()) {
                trigger(false);
                if (alive) clickedSignal.emit();
            }
            if (alive) setDownLook(false);
            return;
        case TriggerMode::Momentary:
            return trigger(false);
        case TriggerMode::NoTrigger:
            return clickedSignal.emit();
        case TriggerMode::OnPress:
            return;
    }
}

void TouchDrawableButtonBase::syncTouchTarget() {
    forwardTouchTargetEventsTo(*this);
    TouchControl::syncTouchTarget();
}

void TouchDrawableButtonBase::setDownLook(bool shouldBeDown) {
    down = shouldBeDown;
    updateLook();
}

void TouchDrawableButtonBase::updateLook() {
    normal->setVisible(!showsPressedLook());
    pressed->setVisible(showsPressedLook());
}

void TouchDrawableButtonBase::replaceLook(Look& slot, Look look) {
    slot = std::move(look);
    addChildComponent(*slot);
    updateLook();
    resized();
}

void TouchDrawableButtonBase::setDrawableColour(DrawableColour which, juce::Colour colour) {
    using enum DrawableColour;
    TouchImageComponent& look = which < PressedBackground ? *normal : *pressed;
    if (which == NormalBackground || which == PressedBackground)
        look.setBackgroundColour(colour);
    else if (which == NormalForeground || which == PressedForeground)
        look.setForegroundColour(colour);
    else
        look.setImageColour(colour);
}

void TouchDrawableButtonBase::resized() {
    normal->setBounds(getLocalBounds());
    pressed->setBounds(getLocalBounds());
}

void TouchDrawableButtonBase::paintOverChildren(juce::Graphics& g) {
    if (!hasFocus()) return;
    g.setColour(TouchPalette::red);
    g.drawRoundedRectangle(getLocalBounds().reduced(2).toFloat(), 5.0f, 2.0f);
}

void TouchDrawableButtonBase::hwFocusGained() {
    if (recolourOnFocus) {
        normalTint.emplace(*normal);
        pressedTint.emplace(*pressed);
    }
    repaint();
    focusGainedSignal.emit();
}

void TouchDrawableButtonBase::hwFocusLost() {
    normalTint.reset();
    pressedTint.reset();
    repaint();
    focusLostSignal.emit();
}

TouchDrawableButtonBase::FocusTint::FocusTint(TouchImageComponent& look)
    : look(&look),
      savedImageColour(look.getImageColour()),
      savedForegroundColour(look.getForegroundColour()) {
    if (look.hasImage()) look.setImageColour(TouchPalette::red);
    if (look.hasText()) look.setForegroundColour(TouchPalette::red);
}

TouchDrawableButtonBase::FocusTint::~FocusTint() {
    TouchImageComponent* tinted = look.getComponent();
    if (!tinted) return;
    if (tinted->hasImage()) tinted->setImageColour(savedImageColour);
    if (tinted->hasText()) tinted->setForegroundColour(savedForegroundColour);
}

}  // namespace Zel
