/*
 * Implements the large sliders that are laid over a page: how an edit ends, and how a dial and a
 * wide bar are drawn and laid out. An edit ends by emitting done, after which the owner is
 * expected to take the overlay away. Both shapes draw through TouchLookAndFeel from the proportion
 * that the base computes, and their resized methods finish in the one of TouchSliderOverlay, which
 * refreshes the value text.
 */
#include "ui/touch/sliders/TouchSliderOverlay.h"

#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchLookAndFeel.h"
#include "ui/touch/values/SliderLaws.h"

namespace Zel {

TouchSliderOverlay::TouchSliderOverlay(const TouchSliderSettings& settings) : TouchSliderBase(settings) {
    hideHighlight = true;
}

void TouchSliderOverlay::handleCommand(int command) {
    // While digits are being typed, enter goes to the base, which commits them and leaves the
    // overlay open. The next enter emits done.
    if (command == HWCommand::enter && !isEntryActive())
        done.emit();
    else
        TouchSliderBase::handleCommand(command);
}

void TouchSliderOverlay::mouseDoubleClick(const juce::MouseEvent&) {
    if (defaultValue && isEnabled()) setValue(*defaultValue, Notification::Send);
}

void TouchSliderOverlay::focusLost(FocusChangeType cause) {
    // Focus that stays within the overlay changes nothing, and focus taken by the touch target is
    // fetched back, so a touch beside the slider does not end the edit. Otherwise the base drops
    // an open entry before done is emitted.
    if (hasKeyboardFocus(true)) return;
    if (getTouchTarget() && getTouchTarget()->hasKeyboardFocus(true) && isShowing())
        return grabKeyboardFocus();
    TouchSliderBase::focusLost(cause);
    done.emit();
}

TouchKnobWithHeaderOverlay::TouchKnobWithHeaderOverlay(const TouchSliderSettings& settings,
                                                       const juce::String& title)
    : TouchSliderOverlay(settings), ControlWithHeader(*this, title) {
    // A bipolar range of 0 to 127 gets 63.5. A unipolar dial has no default here, so a double
    // click does nothing until one is set.
    if (isBipolar()) defaultValue = std::midpoint(settings.minimum, settings.maximum);
    setHeaderFontHeight(38.03f);
    setValueFontHeight(60.84f);
    valueLabel.setJustificationType(juce::Justification::centredTop);
}

void TouchKnobWithHeaderOverlay::paint(juce::Graphics& g) {
    const auto size = float(getHeight());
    const auto centre = getLocalBounds().getCentre().toFloat();
    // At a height of 496 the ring lies between the radii 158.72 and 205.84.
    const float outerInset = 0.085f * size, innerInset = 0.18f * size;
    const KnobAngles angles = knobValueToAngles(getProportion(), knobArcDegrees, isBipolar());

    TouchLookAndFeel& look = *TouchLookAndFeel::getFor(*this);
    look.drawKnobOverlayDial(g, getHeight(), centre, outerInset, innerInset);
    look.drawRingSegment(g, centre, size / 2.0f - outerInset, size / 2.0f - innerInset, angles.start,
                         angles.end, TouchPalette::red);
}

void TouchKnobWithHeaderOverlay::resized() {
    const int width = getWidth();
    // Vertical positions are fractions of the width too, which suits a square dial. At 496 the
    // header spans 201 to 229 and the value starts at 232.
    headerLabel.setBounds(width * 216 / 1000, width * 407 / 1000, width * 572 / 1000, width * 57 / 1000);
    valueLabel.setBounds(width / 4, width * 468 / 1000, width / 2, width * 120 / 1000);
    TouchSliderOverlay::resized();
}

TouchHorizontalBarSliderOverlay::TouchHorizontalBarSliderOverlay(const TouchSliderSettings& settings,
                                                                 const juce::String& title, Fill fill)
    : TouchSliderOverlay(settings), ControlWithHeader(*this, title), fill(fill) {
    setHeaderFontHeight(fontHeightForCapHeight(20.0f));
    headerLabel.setJustificationType(juce::Justification::left);
    valueLabel.setFont(titilliumWebFont(FontStyle::Thin, fontHeightForCapHeight(34.0f)));
    valueLabel.setJustificationType(juce::Justification::right);
}

void TouchHorizontalBarSliderOverlay::paint(juce::Graphics& g) {
    TouchLookAndFeel::getFor(*this)->drawHorizontalBarSlider(g, getWidth(), getHeight(), getProportion(),
                                                             isBipolar(), fill == Fill::ToEnd);
}

void TouchHorizontalBarSliderOverlay::resized() {
    // Both labels share this size and start at the top. At a width of 669 the header runs from 30
    // to 297 and the value from 371 to 638, which leaves nearly equal margins.
    const juce::Rectangle<int> label(getWidth() * 4 / 10, getHeight() * 476 / 1000);
    headerLabel.setBounds(label.withX(getWidth() * 45 / 1000));
    valueLabel.setBounds(label.withX(getWidth() * 555 / 1000));
    TouchSliderOverlay::resized();
}

}  // namespace Zel
