#include "ui/touch/buttons/TouchButtonContainerComponent.h"

namespace Zel {

namespace {

// Only a button that fires by itself before the release is left out.
bool takesPartInSliding(const juce::Component* component) {
    auto* button = dynamic_cast<const TouchDrawableButtonBase*>(component);
    return !button || button->triggerMode == TouchDrawableButtonBase::TriggerMode::OnRelease;
}

}  // namespace

TouchButtonContainerComponent::TouchButtonContainerComponent(juce::Component* buttonParent,
                                                             bool plainLookWhileSliding)
    : buttonParent(buttonParent ? *buttonParent : *this), plainLookWhileSliding(plainLookWhileSliding) {}

TouchDrawableButtonBase* TouchButtonContainerComponent::asGroupButton(juce::Component* component) const {
    if (!buttonParent.isParentOf(component) || !takesPartInSliding(component)) return nullptr;
    return dynamic_cast<TouchDrawableButtonBase*>(component);
}

TouchDrawableButtonBase* TouchButtonContainerComponent::findButtonOfTargetAt(
    const juce::MouseEvent& event) const {
    for (juce::Component* child : buttonParent.getChildren()) {
        auto* button = asGroupButton(child);
        auto* target = button ? button->getTouchTarget() : nullptr;
        if (liesOn(event, target) && target->isVisible()) return button;
    }
    return nullptr;
}

bool TouchButtonContainerComponent::isOutsideGroup(const juce::MouseEvent& event) const {
    return !liesOn(event, &buttonParent) && !findButtonOfTargetAt(event);
}

void TouchButtonContainerComponent::releaseCurrentLook() {
    if (auto* current = currentButton.get()) current->setDownLook(false);
}

void TouchButtonContainerComponent::selectButton(TouchDrawableButtonBase* button) {
    if (!asGroupButton(button)) return;
    if (button != currentButton.get()) releaseCurrentLook();
    currentButton.set(button);
    button->setDownLook(true);
}

void TouchButtonContainerComponent::mouseDown(const juce::MouseEvent& event) {
    juce::Component* touched = buttonParent.getComponentAt(event.getEventRelativeTo(&buttonParent).position);
    if (!takesPartInSliding(touched)) return;
    if (!touched) touched = findButtonOfTargetAt(event);

    if (plainLookWhileSliding && !plainLookButton) {
        plainLookButton = dynamic_cast<TouchDrawableToggleButton*>(currentButton.get());
        if (plainLookButton) plainLookButton->setPlainLook(true);
    }
    if (touched != currentButton.get()) releaseCurrentLook();
    selectButton(asGroupButton(touched));
}

void TouchButtonContainerComponent::mouseDrag(const juce::MouseEvent& event) {
    if (!buttonParent.isShowing()) {
        releaseCurrentLook();
        return currentButton.set(nullptr);
    }
    slid = true;
    const auto local = event.getEventRelativeTo(&buttonParent);
    juce::Component* touched = buttonParent.getComponentAt(local.position);
    if (!takesPartInSliding(touched)) return;

    if (touched && !currentButton.get()) {
        currentButton.set(asGroupButton(buttonParent.getComponentAt(local.mouseDownPosition)));
        if (!currentButton.get()) touched = nullptr;  // the press was on no button: only a target can join in
    }
    if (!touched) touched = findButtonOfTargetAt(event);

    auto* button = asGroupButton(touched);
    if (button && button->isEnabled())
        selectButton(button);
    else
        releaseCurrentLook();
    if (isOutsideGroup(event)) dragLeftGroup();
}

void TouchButtonContainerComponent::mouseUp(const juce::MouseEvent& event) {
    if (plainLookButton) plainLookButton->setPlainLook(false);
    plainLookButton = nullptr;
    if (std::exchange(slid, false) && buttonParent.isShowing() && isOutsideGroup(event))
        return releasedOutsideGroup();

    // The button that received the press, itself or through its target, has handled the release already.
    const SafePointer<Component> alive(this);
    auto* button = currentButton.get();
    const juce::Component* pressed = event.originalComponent;
    if (button && button->isEnabled() && pressed != button && pressed != button->getTouchTarget())
        button->click();
    if (alive) currentButton.set(nullptr);
}

}  // namespace Zel
