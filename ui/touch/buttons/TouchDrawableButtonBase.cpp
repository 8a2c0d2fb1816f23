#include "ui/touch/buttons/TouchDrawableButtonBase.h"

namespace Zel {

TouchDrawableButtonBase::TouchDrawableButtonBase(const juce::String& name, Look normalLook, Look pressedLook)
    : TouchControl(name), normal(std::move(normalLook)), pressed(std::move(pressedLook)) {
    addAndMakeVisible(*normal);
    addChildComponent(*pressed);
    setHighlightMargins(1, 1, 1, 1);
    outlineThickness = 3.0f;
    releasedState.finished.connect(this, [this] {
        if (const auto& pressedState = pressedStates[size_t(triggerMode)]) setState(*pressedState);
    });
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

void TouchDrawableButtonBase::setPressedState(TriggerMode mode, std::unique_ptr<TouchButtonState> state) {
    state->finished.connect(this, [this] { setState(releasedState); });
    pressedStates[size_t(mode)] = std::move(state);
}

void TouchDrawableButtonBase::setState(TouchButtonState& next) {
    currentState->exit(next);
    currentState = &next;
    next.enter();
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
