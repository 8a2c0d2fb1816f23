/*
 * Carries an element's state to a touch slider and the slider's edits back. Changes of range or
 * validity refresh everything, while those of value, text or name refresh only what updateValue()
 * sets; edits go from the slider's signals straight to the writer.
 */
#include "ui/touch/connectables/SliderBinding.h"

namespace Zel {

SliderBinding::SliderBinding(TouchSliderBase& slider, ElementPointer element, EncoderStep encoderStep)
    : slider(slider), encoderStep(encoderStep), accessor(element, this), writer(element) {
    // Done before the signals are connected, so nothing that the slider emits during this setup
    // reaches the element.
    if (accessor.isValid()) updateRange();
    slider.userValueChanged.connect(&writer, &ElementWriter::setValue);
    slider.gestureActive.connect(&writer, &ElementWriter::setGestureActive);
}

void SliderBinding::handleChange(ElementChange change, const ElementPointer&) {
    using enum ElementChange;
    if (change == Range || change == Validity || change == Everything)
        updateRange();
    else if (change == Value || change == Text || change == Name)
        updateValue();
}

void SliderBinding::updateRange() {
    const bool coarse = encoderStep == EncoderStep::Coarse;
    slider.setCoarseStep(accessor.getIncrement(coarse));
    // With Fine, the increment set above is already the fine one, and the slider's own fine step
    // stays as it is.
    if (coarse) slider.setFineStep(accessor.getIncrement(false));
    const ValueRange range = accessor.getValueRange(), displayRange = accessor.getDisplayRange();
    slider.setRange(range.start, range.end);
    slider.setDisplayMinimum(displayRange.start);
    slider.setDisplayMaximum(displayRange.end);
    // Comes last, so that the slider already has the range to which the value belongs.
    updateValue();
}

void SliderBinding::updateValue() {
    name.set(accessor.getName());
    slider.setValue(accessor.getValue());
    slider.setValueLabelText(accessor.getText());
}

}  // namespace Zel
