#pragma once

#include "ui/touch/input/TouchControl.h"
#include "ui/touch/look/TouchLookAndFeel.h"
#include "ui/touch/values/RangedUIControl.h"
#include "ui/touch/values/ThrottledCallScheduler.h"

namespace Zel {

enum class NumericDisplayMode { Number, Decibels };
enum class NumericSnapMode { Free, ToStep };  // whether a step lands on a multiple of its size

// A number with its name, which an encoder changes in steps. T is int or float. Message thread.
template <class T>
class TouchNumericEditorBase : public RangedUIControl<T>, public TouchControl {
public:
    TouchNumericEditorBase(T minimum, T maximum, NumericSnapMode snapMode, NumericDisplayMode displayMode,
                           NumericEditorLayout style = NumericEditorLayout::NameAbove);

    // The alternate flag selects the fine step, unless that is 0.
    virtual void setCoarseStep(T step) { coarseStep = step; }
    virtual void setFineStep(T step) { fineStep = step; }
    T getCoarseStep() const { return coarseStep; }
    T getFineStep() const { return fineStep; }
    T stepValueBy(T from, int steps, bool alternate) const;
    virtual void stepValue(int steps, bool alternate);
    virtual void toggleSign();  // only in a range that has both signs

    juce::String getDisplayText() const;

    void valueChanged() override;
    void step(int direction, bool alternate) override;
    void paint(juce::Graphics& g) override;

    Signal<> gotFocus, lostFocus;
    juce::Label valueLabel{"valueLabel"};
    juce::Label secondaryLabel;  // the name; paint draws it, so it is no child
    juce::Colour backgroundColour = TouchPalette::transparent;

    // The display text. Call valueChanged after changing any of these, and rangeChanged after the decimals.
    int decimals = std::is_integral_v<T> ? 0 : 2;
    int minimumDigits = 0;  // reached with leading zeros
    juce::String unit;
    juce::String zeroText, minText, maxText;  // where not empty, these replace the number

    bool blocked = false;  // ignores all input
    bool throttleSteps = false;
    float throttleSeconds = 0.0f;

protected:
    bool rangeHasBothSigns() const { return this->getMinimum() < 0 && this->getMaximum() > 0; }
    // Arithmetic is done in double precision, so that an int can't overflow. This rounds an int toward 0.
    T toValue(double number) const;
    void editValue(double number) { this->setValue(toValue(number), Notification::Send); }

    virtual void onTap() {}
    virtual void onDoubleTap() {}
    virtual void onLongPress() {}
    virtual void dragBy(const TouchDragInfo& info) {}
    virtual void endDrag() { this->gestureActive.set(false); }

    void focusGained(FocusChangeType cause) override;
    void focusLost(FocusChangeType cause) override;

    // The shares of the height that the name and the value take.
    static constexpr float headerProportion = 0.268f, valueProportion = 0.547f;

    const NumericDisplayMode displayMode;
    TouchGesturesProcessor gestures{this, TouchGestureFlags::All};

private:
    void touchReleased(const juce::MouseEvent&) override { endDrag(); }
    void touchTapped() override { onTap(); }
    void touchDoubleTapped() override { onDoubleTap(); }
    void touchLongPressed(bool stillInside) override;
    void touchDragged(const TouchDragInfo& info) override;

    const NumericSnapMode snapMode;
    const NumericEditorLayout style;
    T coarseStep = 1;
    T fineStep = T(std::is_integral_v<T> ? 0.0 : 0.01);
    int pendingSteps = 0;
    ThrottledCallScheduler throttle;
};

extern template class TouchNumericEditorBase<int>;
extern template class TouchNumericEditorBase<float>;

}  // namespace Zel
