#include "ui/touch/input/TouchTarget.h"

namespace Zel {

bool liesOn(const juce::MouseEvent& event, const juce::Component* component) {
    return component && component->getLocalBounds().toFloat().contains(
                            component->getLocalPoint(event.eventComponent, event.position));
}

bool TouchTarget::hitTest(int x, int y) {
    return (!owner || owner->isEnabled()) && Component::hitTest(x, y);
}

void TouchTarget::focusGained(FocusChangeType) {
    if (owner && owner->isShowing()) owner->grabKeyboardFocus();
}

TouchTargettable::~TouchTargettable() {
    detachTouchTarget();
}

void TouchTargettable::setTouchTarget(TouchTarget* newTarget) {
    detachTouchTarget();
    target = newTarget;
    if (target) {
        target->setOwner(dynamic_cast<juce::Component*>(this));
        target->gestures.setFlags(getUsedGestures());
        target->gestures.addListener(this);
    }
    syncTouchTarget();
}

void TouchTargettable::detachTouchTarget() {
    if (target) {
        target->setOwner(nullptr);
        target->gestures.removeListener(this);
        if (forwardedTo) target->removeMouseListener(forwardedTo);
    }
    forwardedTo = nullptr;
}

void TouchTargettable::matchTouchTargetTo(const juce::Component& control) {
    if (!target) return;
    target->setVisible(control.isVisible() && control.isEnabled());
    target->setWantsKeyboardFocus(control.getWantsKeyboardFocus() && control.isEnabled());
}

void TouchTargettable::forwardTouchTargetEventsTo(juce::MouseListener& listener) {
    if (!target) return;
    forwardedTo = &listener;
    target->addMouseListener(&listener, false);
}

}  // namespace Zel
