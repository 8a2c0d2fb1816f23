/*
 * Turns presses, drags, encoder steps and typed digits into slider values, and shows the value
 * through a label and a painter. Drags, steps and typed numbers are clamped to the range before
 * they are sent, while rotary touches go through turnTo. Typed digits gather in the value label
 * itself, and textBeforeEntry marks that an entry is open until commitEntry or endEntry closes it.
 * Changes of value come together in valueChanged, which rewrites the label if the slider owns its
 * text, and repaints.
 */
#include "ui/touch/sliders/TouchSliderBase.h"

#include <numbers>

#include "editor/style/Fonts.h"
#include "ui/touch/values/SliderLaws.h"
#include "ui/touch/values/TouchPalette.h"
#include "ui/touch/values/ValueTexts.h"

namespace Zel {

TouchSliderBase::TouchSliderBase(const TouchSliderSettings& settings)
    : RangedUIControl(settings.minimum, settings.maximum), polarity(settings.polarity) {
    display.minimum = settings.displayMinimum;
    display.maximum = settings.displayMaximum;
    display.scaleType = settings.scaleType;
    display.showMinusSign = settings.showMinusSign;

    valueLabel.setFont(titilliumWebFont(FontStyle::Light, 10.0f));
    valueLabel.setColour(juce::Label::textColourId, TouchPalette::white);
    valueLabel.setJustificationType(juce::Justification::centred);
    valueLabel.setInterceptsMouseClicks(false, false);
    addAndMakeVisible(valueLabel);
    setWantsKeyboardFocus(true);
    gestures.addListener(this);
    // The label needs its first text now. Virtual calls in a constructor do not reach derived
    // classes, and the qualified name makes that plain.
    TouchSliderBase::valueChanged();
}

void TouchSliderBase::setPainter(std::unique_ptr<SliderPainter> newPainter) {
    painter = std::move(newPainter);
    repaint();
}

void TouchSliderBase::setPolarity(PolarityTypes newPolarity) {
    polarity = newPolarity;
    repaint();
}

void TouchSliderBase::setValueLabelText(const juce::String& text) {
    valueLabel.setText(text, juce::dontSendNotification);
}

void TouchSliderBase::setValueToTextFunction(ValueToText function) {
    valueToText = std::move(function);
    valueChanged();
}

void TouchSliderBase::valueChanged() {
    if (showValueLabel)
        valueLabel.setText(valueToText ? valueToText(float(getValue())) : getValueText(),
                           juce::dontSendNotification);
    repaint();
}

double TouchSliderBase::getProportion() const {
    // An empty range counts as full, which avoids a division by zero. Otherwise 5 in a range from
    // -10 to 10 gives 0.75.
    return getMaximum() == getMinimum() ? 1.0 : (getValue() - getMinimum()) / (getMaximum() - getMinimum());
}

juce::Rectangle<int> TouchSliderBase::getPainterBounds() const {
    // The minimum keeps the height from going negative when the label is taller than the slider.
    return getLocalBounds().withTrimmedBottom(
        valueLabel.isVisible() ? std::min(getHeight(), valueLabel.getHeight()) : 0);
}

void TouchSliderBase::paint(juce::Graphics& g) {
    if (painter) painter->paint(g, getPainterBounds(), getProportion());
}

void TouchSliderBase::focusGained(FocusChangeType cause) {
    TouchControl::focusGained(cause);
    repaint();
    gotFocus.emit();
}

void TouchSliderBase::focusLost(FocusChangeType) {
    // Digits that were typed but not entered are dropped here, and the old text comes back.
    endEntry();
    repaint();
    lostFocus.emit();
}

// Dragging

int TouchSliderBase::getDragLength() const {
    const int pixels = getDragMode() == DragMode::Horizontal ? getWidth() : getHeight();
    return std::max(1, painter ? painter->adjustDragLength(pixels) : pixels);
}

void TouchSliderBase::touchPressed(const juce::MouseEvent& event) {
    drag.reset();
    gestureActive.set(true);
    // The gesture is opened first, so that the value set by the press itself falls within it.
    if (getDragMode() == DragMode::AbsoluteRotary) turnTo(event.getEventRelativeTo(this).position);
}

void TouchSliderBase::touchReleased(const juce::MouseEvent&) {
    drag.reset();
    gestureActive.set(false);
}

void TouchSliderBase::touchDragged(const TouchDragInfo& info) {
    if (!isEnabled()) return;
    if (!hasKeyboardFocus(true) && isShowing()) grabKeyboardFocus();
    if (getDragMode() == DragMode::AbsoluteRotary) return turnTo(getLocalPoint(nullptr, info.position));

    // The drag starts from the value at the first movement, not at the press.
    if (!drag) drag = Drag{getValue(), getValue()};
    // With a range of 0 to 127 and a drag length of 200, a pixel is worth 0.635. A fine step of
    // 0.1 then allows the modifier drag, and a fine step of 1 does not.
    const bool stepsAreFinerThanPixels = getFineStep() <= (getMaximum() - getMinimum()) / getDragLength();
    const bool withModifier = fineDragEnabled && info.mods.isCommandDown() && stepsAreFinerThanPixels;
    const double dragged = clampToRange(withModifier ? valueForModifierDrag(info) : valueForPlainDrag(info));
    // lastValue is updated on each movement, but a value is sent only if it differs from the one
    // before. Movements within one fine step therefore send nothing.
    if (std::exchange(drag->lastValue, dragged) != dragged) setValue(dragged, Notification::Send);
}

double TouchSliderBase::valueForPlainDrag(const TouchDragInfo& info) const {
    const auto distance = info.distanceIn(*this);
    // Screen y grows downwards, so it is negated to make an upward drag raise the value.
    const double pixels = getDragMode() == DragMode::Horizontal ? distance.x : -distance.y;
    const double exact = drag->startValue + pixels / getDragLength() * (getMaximum() - getMinimum());
    if (getFineStep() == 0.0) return exact;
    // A value that came through a float can lie just below its step, and must not drop to the one before.
    const double steps = exact / getFineStep();
    // With a step of 0.1, 0.29999 is 2.9999 steps, which the nudge lifts to 3.0009 and the cut
    // makes 3. The cut goes towards zero: 0.25 becomes 0.2 and -0.25 becomes -0.2, which is why
    // the nudge takes the sign of the value.
    return std::trunc(steps + std::copysign(0.001, steps)) * getFineStep();
}

// The value moves with the speed of the pointer: not at all for single pixels, and faster than in proportion.
double TouchSliderBase::valueForModifierDrag(const TouchDragInfo& info) const {
    const auto delta = info.deltaIn(*this);
    const double pixels = getDragMode() == DragMode::Horizontal ? delta.x : -delta.y;
    // At a drag length of 200, a movement of 21 pixels gives a speed of 0.1 and changes the value
    // by about 1.96. The speed stops at 0.5, which gives 40. The result adds to lastValue and is
    // not rounded to a fine step.
    const double speed = std::clamp((std::abs(pixels) - 1.0) / std::max(getDragLength(), 200), 0.0, 0.5);
    const double amount = 0.2 * (1.0 - std::cos(speed * std::numbers::pi));
    return drag->lastValue + std::copysign(amount, pixels) * getDragLength();
}

// Near the centre the angle would jump about, so points in an ellipse of half the size are ignored.
void TouchSliderBase::turnTo(juce::Point<float> point) {
    const auto offset = (point - getLocalBounds().getCentre().toFloat()).toDouble();
    // In a knob of 400 by 400, points less than 100 pixels from the centre are ignored. The
    // negated comparison also returns on NaN, which 0 / 0 gives for a knob without a size.
    if (!(std::hypot(4.0 * offset.x / getWidth(), 4.0 * offset.y / getHeight()) >= 1.0)) return;
    // With x before y, atan2 measures from the bottom. A touch at the right gives 90 and then -90,
    // one at the left gives -90 and then 90, and the top gives 0.
    const double fromBottom = juce::radiansToDegrees(std::atan2(offset.x, offset.y));
    const double anticlockwiseFromTop = fromBottom > 0.0 ? fromBottom - 180.0 : fromBottom + 180.0;
    setValue(knobAngleToValue(anticlockwiseFromTop, knobArcDegrees, getMinimum(), getMaximum()),
             Notification::Send);
}

// The keys and the encoder of a control surface

void TouchSliderBase::step(int direction, bool alternate) {
    // Each step is a complete gesture of its own, as if pressed and released.
    gestureActive.set(true);
    setValue(clampToRange(getValue() + direction * (alternate ? getFineStep() : coarseStep)),
             Notification::Send);
    gestureActive.set(false);
}

void TouchSliderBase::handleCommand(int command) {
    // Enter comes before the visibility check, so an open entry can be committed even if the label
    // was hidden meanwhile.
    if (command == HWCommand::enter) return commitEntry();
    if (!valueLabel.isVisible()) return;
    if (HWCommand::isDigit(command)) typeDigit(command);
    if (command == HWCommand::toggleSign && display.minimum < 0.0) toggleEntrySign();
}

void TouchSliderBase::beginEntry() {
    // A second call must not replace the saved text with the digits typed so far.
    if (isEntryActive()) return;
    textBeforeEntry = valueLabel.getText();
    valueLabel.setColour(juce::Label::textColourId, TouchPalette::red);
    valueLabel.setText({}, juce::dontSendNotification);
}

void TouchSliderBase::typeDigit(int digit) {
    beginEntry();
    const juce::String text = valueLabel.getText();
    // The sign typed so far picks the end of the range that limits the length. If the text of that
    // end is 127.00, five digits fit and a sixth is ignored.
    const double limit = displayValue(text.startsWithChar('-') ? getMinimum() : getMaximum());
    if (text.removeCharacters("-.").length() < fixedText(limit, 2).length() - 1)
        valueLabel.setText(text + juce::String(digit), juce::dontSendNotification);
}

void TouchSliderBase::toggleEntrySign() {
    beginEntry();
    const juce::String text = valueLabel.getText();
    valueLabel.setText(text.startsWithChar('-') ? text.substring(1) : "-" + text, juce::dontSendNotification);
}

void TouchSliderBase::commitEntry() {
    if (!isEntryActive()) return;
    // The text must be read before endEntry, which puts the old text back. The entry is closed
    // before setValue, so the label is free to show the new value.
    const juce::String text = valueLabel.getText();
    endEntry();
    const double typed = clampToRange(display.valueFromDisplayText(leadingNumber(text), getRange()));
    // An entry without a digit, such as a lone minus sign, closes without changing the value.
    if (typed != getValue() && text.containsAnyOf("0123456789")) setValue(typed, Notification::Send);
}

void TouchSliderBase::endEntry() {
    if (!isEntryActive()) return;
    valueLabel.setColour(juce::Label::textColourId, TouchPalette::white);
    // The exchange also marks the entry as closed. The old text matters where the owner writes the
    // label, since valueChanged then leaves the text alone.
    valueLabel.setText(*std::exchange(textBeforeEntry, std::nullopt), juce::dontSendNotification);
    valueChanged();
}

}  // namespace Zel
