#include "ui/touch/buttons/TouchButtonStates.h"

#include "ui/touch/buttons/TouchDrawableButtonBase.h"

namespace Zel {

using ButtonWatch = juce::Component::SafePointer<juce::Component>;

void TouchButtonReleasedState::mouseDown(const juce::MouseEvent&) {
    const ButtonWatch alive(&button);
    button.pressedSignal.emit();
    if (alive) finished.emit();
}

void TouchButtonPressedStateNoTrigger::mouseUp(const juce::MouseEvent&) {
    const ButtonWatch alive(&button);
    button.clickedSignal.emit();
    if (alive) finished.emit();
}

void TouchButtonPressedStateWithTriggerOnRelease::enter() {
    button.setDownLook(true);
}

void TouchButtonPressedStateWithTriggerOnRelease::mouseDrag(const juce::MouseEvent& event) {
    const bool inside = liesOn(event, &button) || liesOn(event, button.getTouchTarget());
    if (inside && button.isEnabled())
        button.setDownLook(true);
    else if (!inside && button.releasesWhenDraggedOut)
        button.setDownLook(false);
}

void TouchButtonPressedStateWithTriggerOnRelease::mouseUp(const juce::MouseEvent&) {
    const ButtonWatch alive(&button);
    if (button.isDown()) {
        trigger();
        if (alive) button.clickedSignal.emit();
    }
    if (!alive) return;
    button.setDownLook(false);
    finished.emit();
}

}  // namespace Zel
