#include "ui/touch/numbers/TouchNumericEditorAdvancedOverlay.h"

#include "ui/touch/values/SliderLaws.h"
#include "ui/touch/values/ValueTexts.h"

namespace Zel {

template <class T>
TouchNumericEditorAdvancedOverlay<T>::TouchNumericEditorAdvancedOverlay(T minimum, T maximum,
                                                                        const juce::String& title,
                                                                        NumericDisplayMode displayMode)
    : TouchNumericEditorSimpleOverlay<T>(minimum, maximum, title, displayMode) {
    TouchLookAndFeel::getInstance()->styleBigValueLabel(entryLabel);
    this->valueLabel.setFont(entryLabel.getFont());
    this->valueLabel.setJustificationType(juce::Justification::centred);
    this->addChildComponent(entryLabel);

    // Only the number takes gestures. The rest of the area is left to the touch targets behind the editor.
    this->setInterceptsMouseClicks(false, true);
    this->gestures.setFlags(TouchGestureFlags::Release | TouchGestureFlags::Drag);
    this->gestures.unwatchComponent(this);
    for (juce::Label* label : {&this->valueLabel, &entryLabel}) {
        label->setInterceptsMouseClicks(true, false);
        this->gestures.watchComponent(label);
    }

    entryPending.connect(this, &TouchNumericEditorAdvancedOverlay::entryPendingChanged);
    keypadEntry.text.connect(
        this, [this] { entryLabel.setText(getEntryText() + this->unit, juce::dontSendNotification); });
    connectKeyboard();
    rangeChanged();
}

template <class T>
void TouchNumericEditorAdvancedOverlay<T>::connectKeyboard() {
    keyboard.setLookAndFeel(TouchLookAndFeel::getInstance());
    keyboard.setWantsKeyboardFocus(false);
    bindBothWays(entryPending, keyboard.applyEnabled);
    keyboard.characterTyped.connect(this,
                                    [this](juce::juce_wchar character) { typeDigit(int(character - '0')); });
    keyboard.backspacePressed.connect(this, [this] {
        if (beginEntry()) keypadEntry.backspace();
    });
    keyboard.toggleSignPressed.connect(this, &TouchNumericEditorAdvancedOverlay::toggleSign);
    keyboard.timesTwoPressed.connect(this, &TouchNumericEditorAdvancedOverlay::multiplyBy, 2.0);
    keyboard.divideByTwoPressed.connect(this, &TouchNumericEditorAdvancedOverlay::multiplyBy, 0.5);
    keyboard.applyPressed.connect(this, &TouchNumericEditorAdvancedOverlay::commitTypedValue);
    keyboard.doItPressed.connect(this, &TouchNumericEditorAdvancedOverlay::finish);
}

template <class T>
void TouchNumericEditorAdvancedOverlay<T>::resized() {
    const int width = this->getWidth(), height = this->getHeight();
    this->valueLabel.setBounds(0, 0, width, height * 66 / 100);
    entryLabel.setBounds(this->valueLabel.getBounds());
    this->minusButton.setBounds(width / 5, 3 * height / 4, width * 264 / 1000, height * 182 / 1000);
    this->plusButton.setBounds(this->minusButton.getBounds().withX(width * 53 / 100));
}

template <class T>
void TouchNumericEditorAdvancedOverlay<T>::rangeChanged() {
    const double largest =
        std::max(std::abs(double(this->getMinimum())), std::abs(double(this->getMaximum())));
    const int integerDigits =
        this->displayMode == NumericDisplayMode::Decibels ? 2 : fixedText(std::trunc(largest), 0).length();
    entryPending.set(false);
    keypadEntry.configure(unsigned(integerDigits), unsigned(std::max(0, this->decimals)),
                          !this->rangeHasBothSigns());
    keyboard.toggleSignEnabled.set(this->rangeHasBothSigns());
    this->valueChanged();
}

template <class T>
void TouchNumericEditorAdvancedOverlay<T>::handleCommand(int command) {
    if (HWCommand::isDigit(command))
        typeDigit(command);
    else if (command == HWCommand::toggleSign)
        toggleSign();
    else if (command == HWCommand::enter)
        finish();
}

template <class T>
bool TouchNumericEditorAdvancedOverlay<T>::beginEntry() {
    if (!this->blocked) entryPending.set(true);
    return !this->blocked;
}

template <class T>
void TouchNumericEditorAdvancedOverlay<T>::typeDigit(int digit) {
    if (beginEntry()) keypadEntry.typeDigit(unsigned(digit));
}

template <class T>
void TouchNumericEditorAdvancedOverlay<T>::toggleSign() {
    if (beginEntry()) keypadEntry.toggleSign();
}

template <class T>
void TouchNumericEditorAdvancedOverlay<T>::multiplyBy(double factor) {
    if (this->blocked) return;
    if (entryPending.get())
        setEntryValue(getEntryValue() * factor);
    else
        this->editValue(this->getValue() * factor);
}

template <class T>
void TouchNumericEditorAdvancedOverlay<T>::stepValue(int steps, bool alternate) {
    if (!entryPending.get()) return TouchNumericEditorSimpleOverlay<T>::stepValue(steps, alternate);
    if (!this->blocked) setEntryValue(this->stepValueBy(this->toValue(getEntryValue()), steps, alternate));
}

template <class T>
void TouchNumericEditorAdvancedOverlay<T>::dragBy(const TouchDragInfo& info) {
    if (!entryPending.get()) return TouchNumericEditorSimpleOverlay<T>::dragBy(info);
    setEntryValue(this->advanceDrag(info, getEntryValue()));
}

template <class T>
void TouchNumericEditorAdvancedOverlay<T>::commitTypedValue() {
    if (!entryPending.get() || this->blocked) return;
    const double typed = getEntryValue();
    entryPending.set(false);
    this->editValue(typed);
}

template <class T>
void TouchNumericEditorAdvancedOverlay<T>::finish() {
    commitTypedValue();
    doneSignal.emit();
}

template <class T>
void TouchNumericEditorAdvancedOverlay<T>::entryPendingChanged(bool pending) {
    keypadEntry.reset();
    this->restartDrag();
    this->valueLabel.setVisible(!pending);
    entryLabel.setVisible(pending);
}

// In a range without positive values the sign can't be typed, and is always minus.
template <class T>
juce::String TouchNumericEditorAdvancedOverlay<T>::getEntryText() const {
    const bool alwaysNegative = this->getMinimum() < 0 && this->getMaximum() <= 0;
    return (alwaysNegative ? "-" : "") + keypadEntry.text.get();
}

template <class T>
void TouchNumericEditorAdvancedOverlay<T>::setEntryValue(double number) {
    // The entry holds nothing but digits, so it shows silence as the level at which that begins.
    const T limited = this->toValue(number);
    const bool inDecibels = this->displayMode == NumericDisplayMode::Decibels;
    if (inDecibels && limited <= minusInfinityDecibels)
        return keypadEntry.text.set(fixedText(minusInfinityDecibels, 0));
    keypadEntry.text.set(inDecibels ? decibelText(float(limited))
                                    : fixedText(limited, std::max(0, this->decimals)));
}

template class TouchNumericEditorAdvancedOverlay<int>;
template class TouchNumericEditorAdvancedOverlay<float>;

}  // namespace Zel
