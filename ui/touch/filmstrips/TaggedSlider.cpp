/*
 * Delays the slider's signals until JUCE has finished its own work, so that a listener may delete
 * the slider. The mouse handlers run JUCE's code inside changeByUser, where valueChanged only
 * notes a move, and moved is emitted once afterwards.
 */
#include "ui/touch/filmstrips/TaggedSlider.h"

#include "ui/touch/buttons/TooltipComponent.h"

namespace Zel {

// JUCE would make a text box first, and delete it once the style is set.
TaggedSlider::TaggedSlider(int tag) : Slider(RotaryVerticalDrag, NoTextBox), tag(tag) {}

// Defined here because the unique_ptr needs the complete TooltipComponent to delete it.
TaggedSlider::~TaggedSlider() = default;

void TaggedSlider::setValueAndText(double value, const juce::String& text) {
    valueText.set(text);
    if (!mouseIsDown) setValue(value, juce::dontSendNotification);
    if (tooltip && showTooltip) tooltip->setText(text);
}

void TaggedSlider::mouseEnter(const juce::MouseEvent& event) {
    if (!isEnabled() || !showTooltip) return;
    if (!tooltip) tooltip = std::make_unique<TooltipComponent>();
    tooltip->setText(valueText.get());
    tooltip->showAt(event.getScreenPosition());
}

void TaggedSlider::mouseExit(const juce::MouseEvent&) {
    if (tooltip) tooltip->hide();
}

void TaggedSlider::valueChanged() {
    if (isChanging)
        hasMoved = true;
    else
        moved.emit();
}

void TaggedSlider::changeByUser(const std::function<void()>& change) {
    isChanging = true;
    change();
    isChanging = false;
    // The flag is cleared before the signal, and no member is touched after it, since a listener
    // may have deleted the slider.
    if (std::exchange(hasMoved, false)) moved.emit();
}

void TaggedSlider::mouseDown(const juce::MouseEvent& event) {
    // A listener of pressed may delete the slider, and the checker notices that without touching
    // it.
    const BailOutChecker checker(this);
    mouseIsDown = true;
    pressed.emit(true);
    if (!checker.shouldBailOut()) changeByUser([&] { Slider::mouseDown(event); });
}

// After a press that a subclass kept to itself, juce::Slider would continue the previous drag.
void TaggedSlider::mouseDrag(const juce::MouseEvent& event) {
    if (mouseIsDown) changeByUser([&] { Slider::mouseDrag(event); });
}

void TaggedSlider::mouseUp(const juce::MouseEvent& event) {
    // A release without an accepted press emits nothing.
    if (!std::exchange(mouseIsDown, false)) return;
    const BailOutChecker checker(this);
    changeByUser([&] { Slider::mouseUp(event); });
    if (!checker.shouldBailOut()) pressed.emit(false);
}

}  // namespace Zel
