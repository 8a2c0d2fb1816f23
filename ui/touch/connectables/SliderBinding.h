#pragma once

#include "ui/binding/core/DataModelElementAccessor.h"
#include "ui/touch/connectables/ElementWriter.h"
#include "ui/touch/sliders/TouchSliderBase.h"

namespace Zel {

// Keeps the range, steps, value and text of a touch slider in line with an element, and writes the user's
// edits. Declare it after the slider.
class SliderBinding final : private ElementChangeListener {
public:
    // Which of the element's increments one encoder step moves by. With Fine, drags move by a tenth of it.
    enum class EncoderStep { Coarse, Fine };

    // While the element starts out invalid, the slider keeps its own range.
    SliderBinding(TouchSliderBase& slider, ElementPointer element, EncoderStep encoderStep);

    void updateRange();  // the value too

    Property<juce::String> name;  // the element's, for a header

private:
    void handleChange(ElementChange change, const ElementPointer&) override;
    void updateValue();

    TouchSliderBase& slider;
    const EncoderStep encoderStep;
    const DataModelElementAccessor accessor;
    ElementWriter writer;
};

}  // namespace Zel
