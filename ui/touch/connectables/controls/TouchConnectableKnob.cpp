#include "ui/touch/connectables/controls/TouchConnectableKnob.h"

#include "ui/assets/PageAssets.h"
#include "ui/touch/painters/KnobPainters.h"
#include "ui/touch/painters/TouchSliderFilmstripPainter.h"
#include "ui/values/ScriptableContainer.h"

namespace Zel {

namespace {

TouchSliderTypes::DragMode toDragMode(TouchConnectableKnobData::DragOrientation orientation) {
    using enum TouchConnectableKnobData::DragOrientation;
    if (orientation == Horizontal) return TouchSliderTypes::DragMode::Horizontal;
    if (orientation == AbsoluteRotaryKnob) return TouchSliderTypes::DragMode::AbsoluteRotary;
    return TouchSliderTypes::DragMode::Vertical;
}

}  // namespace

TouchConnectableKnob::TouchConnectableKnob(const BoundsData& bounds, const Data& data, PageAssets& assets,
                                           const ResolvedHandles& handles)
    : TargettableConnectableComponent(data.name, handles, bounds),
      binding(knob, handles.getElement(data.handleName), SliderBinding::EncoderStep::Coarse) {
    knob.overlayEnabled = false;
    knob.setDragMode(toDragMode(data.dragOrientation));
    setUpLook(data, assets);
    addAndMakeVisible(knob);
    attachTouchTarget(knob);
    if (data.knobType == Data::KnobType::ValueSlider) addValueLabel(data, assets, handles);
}

void TouchConnectableKnob::setUpLook(const Data& data, PageAssets& assets) {
    using enum Data::KnobType;
    constexpr double arcDegrees = 312.0;
    if (data.knobType == GenericLegacy) return;
    knob.valueLabel.setVisible(false);
    knob.setShowValueLabel(false);
    if (data.knobType == FilmStrip)
        knob.setPainter(std::make_unique<TouchSliderFilmstripPainter>(assets.findPainter(data.filmStrip),
                                                                      data.invert, &active));
    else if (data.knobType == ValueSlider)
        knob.setPainter(std::make_unique<TouchSliderNullPainter>());
    else if (data.knobType == RotatingImage)
        knob.setPainter(std::make_unique<TouchKnobRotatingImagePainter>(
            arcDegrees, assets.findImage(data.backgroundImage), assets.findImage(data.foregroundImage),
            data.imageScale));
}

void TouchConnectableKnob::addValueLabel(const Data& data, PageAssets& assets,
                                         const ResolvedHandles& handles) {
    TouchConnectableLabelData labelData;
    labelData.type = TouchConnectableLabelData::LabelType::Value;
    labelData.textStyle = data.textStyle;
    labelData.handleName = data.handleName;
    BoundsData wholeKnob;
    wholeKnob.acceptsHWFocus = AcceptsFocus::No;
    wholeKnob.boundsType = BoundsData::BoundsType::Proportional;
    wholeKnob.bounds = {1.0f, 1.0f};
    valueLabel = std::make_unique<TouchConnectableLabel>(wholeKnob, labelData, assets, handles);
    addChildComponent(*valueLabel);
}

void TouchConnectableKnob::parentHierarchyChanged() {
    ConnectableComponent::parentHierarchyChanged();
    knob.fineDragEnabled = ScriptableContainer::allowsModifierDrag(*this);
}

}  // namespace Zel
