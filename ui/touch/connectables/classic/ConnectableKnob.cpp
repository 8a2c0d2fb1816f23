#include "ui/touch/connectables/classic/ConnectableKnob.h"

#include "ui/assets/PageAssets.h"

namespace Zel {

namespace {

constexpr int maxSensitivityScale = 10000;

juce::Slider::SliderStyle toJuceStyle(ConnectableKnobData::SliderStyle style) {
    using enum ConnectableKnobData::SliderStyle;
    switch (style) {
        case Horizontal:
            return juce::Slider::RotaryHorizontalDrag;
        case HorizontalVertical:
            return juce::Slider::RotaryHorizontalVerticalDrag;
        case LinearVertical:
            return juce::Slider::LinearVertical;
        case LinearHorizontal:
            return juce::Slider::LinearHorizontal;
        default:
            return juce::Slider::RotaryVerticalDrag;
    }
}

}  // namespace

ConnectableKnob::ConnectableKnob(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                 const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds),
      knob(0, assets.findPainter(data.filmStrip), &active),
      accessor(handles.getElement(data.handleName), this),
      writer(accessor.getElement()) {
    knob.showTooltip = data.showsTooltip;
    knob.setSliderStyle(toJuceStyle(data.sliderStyle));
    knob.setMouseDragSensitivity(knob.getMouseDragSensitivity() *
                                 std::clamp(data.sensitivityScale, 1, maxSensitivityScale));
    knob.moved.connect(&writer, [this] {
        if (hasRange()) writer.setValue(knob.getValue());
    });
    knob.pressed.connect(&writer, [this](bool pressed) {
        if (!pressed) refresh();  // the knob has ignored the element's values during the drag
        writer.setGestureActive(pressed);
    });
    addAndMakeVisible(knob);
    refresh();
}

void ConnectableKnob::refresh() {
    const bool usable = hasRange();
    const ValueRange range = usable ? accessor.getValueRange() : ValueRange{0.0, 1.0};
    const double interval = usable ? std::max(0.0, accessor.getIncrement(false)) : 1.0;
    // The range comes first, because the slider clamps its value.
    if (range != ValueRange{knob.getMinimum(), knob.getMaximum()} || interval != knob.getInterval()) {
        knob.setRange(range.start, range.end, interval);
        knob.repaint();
    }
    knob.setResetValue(usable ? accessor.getDefaultValue() : 0.0);
    knob.setValueAndText(usable ? accessor.getValue() : 0.0,
                         usable && knob.showTooltip ? accessor.getText() : juce::String());
}

}  // namespace Zel
