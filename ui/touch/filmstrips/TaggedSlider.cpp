#include "ui/touch/filmstrips/TaggedSlider.h"

#include "ui/touch/buttons/TooltipComponent.h"

namespace Zel {

TaggedSlider::TaggedSlider(int tag) : Slider("TaggedSlider"), tag(tag) {}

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

void TaggedSlider::mouseDown(const juce::MouseEvent& event) {
    mouseIsDown = true;
    Slider::mouseDown(event);
    pressListeners.notify(&TaggedSliderListener::sliderPressedOrReleased, this, true);
}

// After a press that a subclass kept to itself, juce::Slider would continue the previous drag.
void TaggedSlider::mouseDrag(const juce::MouseEvent& event) {
    if (mouseIsDown) Slider::mouseDrag(event);
}

void TaggedSlider::mouseUp(const juce::MouseEvent& event) {
    if (!std::exchange(mouseIsDown, false)) return;
    Slider::mouseUp(event);
    pressListeners.notify(&TaggedSliderListener::sliderPressedOrReleased, this, false);
}

}  // namespace Zel
