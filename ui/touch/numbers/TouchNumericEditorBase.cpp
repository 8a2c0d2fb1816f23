#include "ui/touch/numbers/TouchNumericEditorBase.h"

#include "editor/style/Fonts.h"
#include "ui/touch/values/ValueTexts.h"

namespace Zel {

namespace {

void styleEditorLabel(juce::Label& label, juce::Colour colour, int fontStyle, float fontHeight) {
    label.setColour(juce::Label::textColourId, colour);
    label.setFont(titilliumWebFont(fontStyle, fontHeight));
    label.setBorderSize({});
    label.setJustificationType(juce::Justification::left);
    label.setInterceptsMouseClicks(false, false);
}

}  // namespace

template <class T>
TouchNumericEditorBase<T>::TouchNumericEditorBase(T minimum, T maximum, NumericSnapMode snapMode,
                                                  NumericDisplayMode displayMode, NumericEditorLayout style)
    : RangedUIControl<T>(minimum, maximum), displayMode(displayMode), snapMode(snapMode), style(style) {
    styleEditorLabel(valueLabel, TouchPalette::white, FontStyle::Thin, 34.0f);
    styleEditorLabel(secondaryLabel, TouchPalette::grey42, FontStyle::Regular, 20.0f);
    addAndMakeVisible(valueLabel);
    setWantsKeyboardFocus(true);
    gestures.addListener(this);
    TouchNumericEditorBase::valueChanged();
}

template <class T>
T TouchNumericEditorBase<T>::toValue(double number) const {
    // Adding 0 turns -0 into 0, which would otherwise be shown with its sign.
    return T(std::min<double>(this->getMaximum(), std::max<double>(this->getMinimum(), number)) + 0.0);
}

template <class T>
T TouchNumericEditorBase<T>::stepValueBy(T from, int steps, bool alternate) const {
    const double size = alternate && fineStep != 0 ? fineStep : coarseStep;
    double number = from + steps * size;
    if (snapMode == NumericSnapMode::ToStep && size != 0.0)
        number -= std::is_integral_v<T> ? std::fmod(number, size) : std::remainder(number, size);
    return toValue(number);
}

template <class T>
void TouchNumericEditorBase<T>::stepValue(int steps, bool alternate) {
    if (!blocked) editValue(stepValueBy(this->getValue(), steps, alternate));
}

template <class T>
void TouchNumericEditorBase<T>::toggleSign() {
    if (!blocked && rangeHasBothSigns()) editValue(-double(this->getValue()));
}

template <class T>
void TouchNumericEditorBase<T>::step(int direction, bool alternate) {
    pendingSteps += direction;
    const auto applySteps = [this, alternate] { stepValue(std::exchange(pendingSteps, 0), alternate); };
    if (throttleSteps)
        throttle.schedule(throttleSeconds, applySteps);
    else
        applySteps();
}

template <class T>
juce::String TouchNumericEditorBase<T>::getDisplayText() const {
    const T number = this->getValue();
    const auto isAt = [number](double mark) {
        return std::abs(number - mark) <= std::numeric_limits<float>::epsilon();
    };
    if (zeroText.isNotEmpty() && isAt(0.0)) return zeroText;
    if (minText.isNotEmpty() && isAt(this->getMinimum())) return minText;
    if (maxText.isNotEmpty() && isAt(this->getMaximum())) return maxText;

    if (displayMode == NumericDisplayMode::Decibels) return decibelText(float(number)).removeCharacters("+");
    // Without decimals, a float shows as many as it needs.
    const juce::String text = std::is_integral_v<T> ? juce::String(int(number))
                              : decimals > 0        ? fixedText(number, decimals)
                                                    : juce::String(float(number), 0);
    if (text.startsWithChar('-')) return "-" + text.substring(1).paddedLeft('0', minimumDigits - 1) + unit;
    return text.paddedLeft('0', minimumDigits) + unit;
}

template <class T>
void TouchNumericEditorBase<T>::valueChanged() {
    valueLabel.setText(getDisplayText(), juce::dontSendNotification);
    repaint();
}

template <class T>
void TouchNumericEditorBase<T>::paint(juce::Graphics& g) {
    TouchLookAndFeel::getFor(*this)->drawNumericEditorLabels(g, getLocalBounds(), secondaryLabel, valueLabel,
                                                             headerProportion, valueProportion, unit, style,
                                                             NumericEditorStyle::Plain, backgroundColour);
}

template <class T>
void TouchNumericEditorBase<T>::touchLongPressed(bool stillInside) {
    if (stillInside) onLongPress();
}

template <class T>
void TouchNumericEditorBase<T>::touchDragged(const TouchDragInfo& info) {
    if (!blocked && isEnabled()) dragBy(info);
}

template <class T>
void TouchNumericEditorBase<T>::focusGained(FocusChangeType cause) {
    TouchControl::focusGained(cause);
    repaint();
    gotFocus.emit();
}

template <class T>
void TouchNumericEditorBase<T>::focusLost(FocusChangeType) {
    if (hasKeyboardFocus(true)) return;
    repaint();
    lostFocus.emit();
}

template class TouchNumericEditorBase<int>;
template class TouchNumericEditorBase<float>;

}  // namespace Zel
