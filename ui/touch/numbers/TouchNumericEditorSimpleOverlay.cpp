/*
 * Turns button presses and vertical drags into changes of the base class's value, and passes typed
 * digits, enter and double taps on as signals for an owner to act on. A button goes through
 * buttonClicked to stepValue, while a drag goes through dragBy and advanceDrag to editValue. The
 * drag state lives from the first movement until endDrag or restartDrag clears it. Losing the
 * keyboard focus emits confirmSignal, unless the focus only went to one of the editor's own
 * buttons or touch targets.
 */
#include "ui/touch/numbers/TouchNumericEditorSimpleOverlay.h"

#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchImages.h"

namespace Zel {

namespace {

constexpr double dragSensitivity = 0.5;  // the share of the range for a drag over the whole height

// Passing false leaves child components out of the test. A control may have no touch target, in
// which case only its own focus counts.
bool hasFocusOrItsTargetHas(const TouchControl& control) {
    const TouchTarget* target = control.getTouchTarget();
    return control.hasKeyboardFocus(false) || (target && target->hasKeyboardFocus(false));
}

}  // namespace

template <class T>
TouchNumericEditorSimpleOverlay<T>::TouchNumericEditorSimpleOverlay(T minimum, T maximum,
                                                                    const juce::String& title,
                                                                    NumericDisplayMode displayMode)
    : TouchNumericEditorBase<T>(minimum, maximum, NumericSnapMode::Free, displayMode),
      minusButton("btnMinus", touchImage(TouchImage::Minus), TouchDrawing::unscaled,
                  [this] { buttonClicked(-1); }),
      plusButton("btnPlus", touchImage(TouchImage::Plus), TouchDrawing::unscaled,
                 [this] { buttonClicked(+1); }),
      headerLabel("headerLabel", title) {
    this->hideHighlight = true;
    this->valueLabel.setFont(titilliumWebFont(FontStyle::Thin, fontHeightForCapHeight(34.0f)));
    this->valueLabel.setColour(juce::Label::backgroundColourId, TouchPalette::transparent);
    headerLabel.setFont(titilliumWebFont(FontStyle::SemiBold, fontHeightForCapHeight(20.0f)));
    headerLabel.setColour(juce::Label::textColourId, TouchPalette::grey42);
    headerLabel.setBorderSize({});
    headerLabel.setJustificationType(juce::Justification::left);
    this->addAndMakeVisible(headerLabel);
    this->addAndMakeVisible(minusButton);
    this->addAndMakeVisible(plusButton);
}

template <class T>
void TouchNumericEditorSimpleOverlay<T>::resized() {
    const int width = this->getWidth(), height = this->getHeight();
    // The buttons are squares that fill the lower 56 percent. At 698 by 500, buttonTop is 220 and
    // side is 280, which leaves 138 pixels between the buttons for the value.
    const int buttonTop = height * 44 / 100, side = height - buttonTop;
    const int valueHeight = int(float(height) * this->valueProportion) + 1;
    headerLabel.setBounds(side, 0, width - side, int(float(height) * this->headerProportion));
    this->valueLabel.setBounds(side, height - valueHeight, width - 2 * side, valueHeight);
    minusButton.setBounds(0, buttonTop, side, side);
    plusButton.setBounds(width - side, buttonTop, side, side);
}

template <class T>
void TouchNumericEditorSimpleOverlay<T>::buttonClicked(int direction) {
    // JUCE asserts when a component that isn't showing grabs the focus, hence the test. The step
    // is made either way.
    if (this->isShowing()) this->grabKeyboardFocus();
    this->stepValue(direction, false);
}

template <class T>
void TouchNumericEditorSimpleOverlay<T>::handleCommand(int command) {
    if (HWCommand::isDigit(command))
        digitTyped.emit(unsigned(command));
    else if (command == HWCommand::enter)
        confirmSignal.emit();
}

template <class T>
void TouchNumericEditorSimpleOverlay<T>::onDoubleTap() {
    if (!this->blocked) doubleTapped.emit();
}

template <class T>
double TouchNumericEditorSimpleOverlay<T>::advanceDrag(const TouchDragInfo& info, double number) {
    // The movements are summed from a fixed start instead of being added to the current value.
    // With an int range of 0 to 127 and a height of 500, one pixel is worth 0.127, which truncates
    // to nothing, but eight pixels add up to 1.016 and so to one step.
    if (!drag) drag = Drag{number};
    // JUCE's y grows downwards, so subtracting it makes an upward drag positive.
    drag->pixelsUp -= info.deltaIn(*this).y;
    // Converting before subtracting keeps a wide int range from overflowing.
    const double range = double(this->getMaximum()) - double(this->getMinimum());
    const double change = range * drag->pixelsUp * dragSensitivity / std::max(1, this->getHeight());
    // Truncation goes towards zero, so an int moves equally late in both directions. The result
    // isn't limited to the range here.
    return drag->start + (std::is_integral_v<T> ? std::trunc(change) : change);
}

template <class T>
void TouchNumericEditorSimpleOverlay<T>::dragBy(const TouchDragInfo& info) {
    this->gestureActive.set(true);
    this->editValue(advanceDrag(info, this->getValue()));
}

template <class T>
void TouchNumericEditorSimpleOverlay<T>::endDrag() {
    // Without this, the next drag would continue from the old start and ignore changes made in
    // between.
    restartDrag();
    TouchNumericEditorBase<T>::endDrag();
}

template <class T>
void TouchNumericEditorSimpleOverlay<T>::focusLost(juce::Component::FocusChangeType cause) {
    const bool staysNearby = hasFocusOrItsTargetHas(*this) || hasFocusOrItsTargetHas(minusButton) ||
                             hasFocusOrItsTargetHas(plusButton);
    // Clicking a button or a target moves the focus there. It is taken back and nothing is
    // confirmed, so an owner that closes on confirmSignal stays open.
    if (staysNearby && this->isShowing()) return this->grabKeyboardFocus();
    TouchNumericEditorBase<T>::focusLost(cause);
    confirmSignal.emit();
}

// The template's bodies are in this source file and the header declares these instances extern, so
// another T needs its own line here and there.
template class TouchNumericEditorSimpleOverlay<int>;
template class TouchNumericEditorSimpleOverlay<float>;

}  // namespace Zel
