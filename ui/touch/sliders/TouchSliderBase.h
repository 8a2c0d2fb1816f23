#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "ui/touch/input/TouchControl.h"
#include "ui/touch/painters/SliderPainter.h"
#include "ui/touch/sliders/SliderDisplay.h"
#include "ui/touch/values/RangedUIControl.h"

namespace Zel {

// What a slider starts with.
struct TouchSliderSettings {
    double minimum = 0.0, maximum = 1.0;
    double displayMinimum = 0.0, displayMaximum = 1.0;
    TouchSliderTypes::ScaleTypes scaleType = TouchSliderTypes::ScaleTypes::Linear;
    TouchSliderTypes::PolarityTypes polarity = TouchSliderTypes::PolarityTypes::Unipolar;
    bool showMinusSign = true;
};

// The base of every touch knob, bar and fader. It turns drags, encoder steps and typed digits into values,
// shows the value in a label, and leaves the rest of its look to a painter. Message thread.
class TouchSliderBase : public RangedUIControl<double>, public TouchControl {
public:
    using ScaleTypes = TouchSliderTypes::ScaleTypes;
    using PolarityTypes = TouchSliderTypes::PolarityTypes;
    using DragMode = TouchSliderTypes::DragMode;
    using ValueToText = std::function<juce::String(double)>;

    explicit TouchSliderBase(const TouchSliderSettings& settings);

    void setPainter(std::unique_ptr<SliderPainter> newPainter);
    virtual void setPolarity(PolarityTypes newPolarity);
    virtual void setDragMode(DragMode mode) { dragMode = mode; }
    virtual DragMode getDragMode() const { return dragMode; }
    // The pixels of drag that span the whole range; at least 1.
    virtual int getDragLength() const;

    // An encoder moves by the coarse step, and a drag in fine steps. A fine step of 0 is a tenth of the
    // coarse one.
    virtual void setCoarseStep(double step) { coarseStep = step; }
    virtual void setFineStep(double step) { fineStep = step; }

    virtual void setDisplayMinimum(double minimum) { display.minimum = minimum; }
    virtual void setDisplayMaximum(double maximum) { display.maximum = maximum; }
    virtual void setScaleType(ScaleTypes type) { display.scaleType = type; }
    double displayValue(double sliderValue) const { return display.toDisplay(sliderValue, getRange()); }
    // Nothing here calls it.
    double valueFromDisplay(double shown) const { return display.fromDisplay(shown, getRange()); }
    virtual juce::String getValueText() const { return display.textOf(getValue(), getRange()); }

    // Whether the slider writes its label's text itself. If not, its owner calls setValueLabelText.
    virtual void setShowValueLabel(bool show) { showValueLabel = show; }
    virtual void setValueLabelText(const juce::String& text);
    // Takes the place of getValueText for the label. It gets the value in single precision.
    virtual void setValueToTextFunction(ValueToText function);

    void valueChanged() override;
    void handleCommand(int command) override;
    void step(int direction, bool alternate) override;
    void paint(juce::Graphics& g) override;

    Signal<> gotFocus, lostFocus;
    SliderDisplay display;
    juce::Label valueLabel{"valueLabelObsolete"};
    bool fineDragEnabled = false;  // whether a drag with the command key follows the speed of the movement

protected:
    double getProportion() const;
    bool isBipolar() const { return polarity == PolarityTypes::Bipolar; }
    bool isEntryActive() const { return textBeforeEntry.has_value(); }
    bool showsValueLabel() const { return showValueLabel; }
    void setValueFontHeight(float height) { valueLabel.setFont(valueLabel.getFont().withHeight(height)); }
    virtual juce::Rectangle<int> getPainterBounds() const;

    TouchGestureFlags getUsedGestures() const override { return usedGestures; }
    void touchPressed(const juce::MouseEvent& event) override;
    void touchReleased(const juce::MouseEvent& event) override;
    void touchDragged(const TouchDragInfo& info) override;
    void focusGained(FocusChangeType cause) override;
    void focusLost(FocusChangeType cause) override;

private:
    struct Drag {
        double startValue;
        double lastValue;
    };

    SliderDisplay::Range getRange() const { return {getMinimum(), getMaximum()}; }
    double getFineStep() const { return fineStep != 0.0 ? fineStep : coarseStep / 10.0; }

    void turnTo(juce::Point<float> point);
    double valueForPlainDrag(const TouchDragInfo& info) const;
    double valueForModifierDrag(const TouchDragInfo& info) const;

    void beginEntry();
    void typeDigit(int digit);
    void toggleEntrySign();
    void commitEntry();
    void endEntry();

    static constexpr TouchGestureFlags usedGestures = TouchGestureFlags::Press | TouchGestureFlags::Release |
                                                      TouchGestureFlags::Drag | TouchGestureFlags::DoubleTap;
    TouchGesturesProcessor gestures{this, usedGestures};
    std::unique_ptr<SliderPainter> painter;
    ValueToText valueToText;
    PolarityTypes polarity;
    DragMode dragMode = DragMode::Vertical;
    double coarseStep = 1.0, fineStep = 0.0;
    bool showValueLabel = true;
    std::optional<Drag> drag;                     // from the first movement to the release
    std::optional<juce::String> textBeforeEntry;  // while typed digits are collected in the label
};

}  // namespace Zel
