#pragma once

#include "ui/touch/keyboards/TouchNumericKeyboard.h"
#include "ui/touch/numbers/TouchNumericEditorSimpleOverlay.h"
#include "ui/touch/values/NumericKeypadEntry.h"

namespace Zel {

// A large number with a keypad. Typing starts an entry, which is shown in red and becomes the value on APPLY
// or DO IT. Until then, steps and drags change the entry.
template <class T>
class TouchNumericEditorAdvancedOverlay final : public TouchNumericEditorSimpleOverlay<T> {
public:
    TouchNumericEditorAdvancedOverlay(T minimum, T maximum, const juce::String& title,
                                      NumericDisplayMode displayMode = NumericDisplayMode::Number);

    // The entry while one is pending, and otherwise the value; both with the unit.
    juce::String getShownText() const {
        return (entryPending.get() ? entryLabel : this->valueLabel).getText();
    }
    void commitTypedValue();

    void rangeChanged() override;  // drops a pending entry
    void stepValue(int steps, bool alternate) override;
    void toggleSign() override;
    void handleCommand(int command) override;
    void resized() override;

    Signal<> doneSignal;            // on DO IT and enter, after the entry is committed
    TouchNumericKeyboard keyboard;  // no child: the editor's owner places it
    Property<bool> entryPending{false};

private:
    void connectKeyboard();
    bool beginEntry();  // returns false while the editor is blocked
    void typeDigit(int digit);
    void multiplyBy(double factor);
    void finish();

    void entryPendingChanged(bool pending);
    juce::String getEntryText() const;  // with its sign, and without the unit
    double getEntryValue() const { return getEntryText().getDoubleValue(); }
    void setEntryValue(double number);

    void onDoubleTap() override {}
    void dragBy(const TouchDragInfo& info) override;

    juce::Label entryLabel{"lblNumericEntryValue"};
    NumericKeypadEntry keypadEntry;
};

extern template class TouchNumericEditorAdvancedOverlay<int>;
extern template class TouchNumericEditorAdvancedOverlay<float>;

}  // namespace Zel
