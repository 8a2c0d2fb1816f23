/*
 * Handles presses for the keys: a press sets the down state, dragging off or back on updates it,
 * and a release while down ends in handleClick. Drawing is left to paintKey, and is skipped
 * without a TouchLookAndFeel.
 */
#include "ui/touch/keyboards/TouchKeyboard.h"

namespace Zel {

// JUCE also calls this when the keyboard itself loses the focus.
void TouchKeyboard::focusOfChildComponentChanged(FocusChangeType) {
    if (!hasKeyboardFocus(true)) focusLeft.emit();
}

TouchKeyboard::BasicButtonBase::BasicButtonBase(const juce::String& name) : Component(name) {
    setTouchTarget(&cellTarget);
}

void TouchKeyboard::BasicButtonBase::addTo(juce::Component& keyboard) {
    keyboard.addChildComponent(cellTarget);
    keyboard.addAndMakeVisible(*this);
}

void TouchKeyboard::BasicButtonBase::syncTouchTarget() {
    forwardTouchTargetEventsTo(*this);
    matchTouchTargetTo(*this);
}

void TouchKeyboard::BasicButtonBase::enablementChanged() {
    matchTouchTargetTo(*this);
    // A key disabled while held comes up here, so its release makes no click unless isDown is
    // overridden.
    if (!isEnabled()) down = false;
    repaint();
}

void TouchKeyboard::BasicButtonBase::setDown(bool shouldBeDown) {
    if (shouldBeDown == down || (shouldBeDown && !isEnabled())) return;
    down = shouldBeDown;
    repaint();
}

void TouchKeyboard::BasicButtonBase::mouseDrag(const juce::MouseEvent& event) {
    setDown(liesOn(event, this) || liesOn(event, getTouchTarget()));
}

void TouchKeyboard::BasicButtonBase::mouseUp(const juce::MouseEvent&) {
    // Read before the reset. handleClick comes last because a listener may delete this key
    // together with its keyboard.
    const bool wasDown = isDown();
    setDown(false);
    if (wasDown) handleClick();
}

void TouchKeyboard::BasicButtonBase::paint(juce::Graphics& g) {
    if (auto* look = findTouchLook(*this)) paintKey(g, *look, getLocalBounds().toFloat());
}

}  // namespace Zel
