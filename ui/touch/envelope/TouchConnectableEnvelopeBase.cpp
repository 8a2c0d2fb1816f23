#include "ui/touch/envelope/TouchConnectableEnvelopeBase.h"

namespace Zel {

TouchConnectableEnvelopeBase::TouchConnectableEnvelopeBase(const EnvelopeCommonData& data,
                                                           const ResolvedHandles& handles) {
    for (size_t row = 0; row < envelopeValues.size(); ++row)
        if (envelopeValues[row].isPresent(data.envelopeType))
            accessors[row] = {handles.getElement(data.handleNames[row]), this};
}

TouchConnectableEnvelopeBase::~TouchConnectableEnvelopeBase() {
    updating = true;
    for (size_t row = 0; row < envelopeValues.size(); ++row) setGestureActive(false, row);
}

void TouchConnectableEnvelopeBase::applyEnvelopeAppearance(TouchEnvelope& envelope,
                                                           const EnvelopeCommonData& data) {
    envelope.backgroundColour = data.backgroundColour;
    envelope.scaleColour = data.scaleColour;
    envelope.lineColour = data.lineColour;
    envelope.fillColour = data.fillColour;
    envelope.highlightColour = data.highlightColour;
    envelope.lineWidth = data.lineWidth;
    envelope.setHandleWidth(data.handleWidth);
    envelope.setHandleHeight(data.handleHeight);
    envelope.setHandleShape(data.handleShape);
    envelope.setHandleLineWidth(data.handleLineWidth);
    envelope.setHandleLineColour(data.handleLineColour);
    envelope.setHandleFillColour(data.handleFillColour);
    envelope.setHandleTextColour(data.handleTextColour);
    envelope.setHandleLineWidthOnPressed(data.handleLineWidthOnPressed);
    envelope.setHandleLineColourOnPressed(data.handleLineColourOnPressed);
    envelope.setHandleFillColourOnPressed(data.handleFillColourOnPressed);
    envelope.setHandleTextColourOnPressed(data.handleTextColourOnPressed);
    envelope.setHandleArrowLineColourOnPressed(data.handleArrowLineColourOnPressed);
    envelope.setHandleArrowFillColourOnPressed(data.handleArrowFillColourOnPressed);
    envelope.setForceHideShapeHandles(data.forceHideShapeHandles);
    envelope.setForceCurveShape(data.forceCurveShape);
}

void TouchConnectableEnvelopeBase::handleChange(ElementChange change, const ElementPointer&) {
    using enum ElementChange;
    if (change == Value || change == Range || change == Validity || change == Everything)
        updateFromElementsGuarded();
}

void TouchConnectableEnvelopeBase::updateFromElementsGuarded() {
    if (updating) return;
    const juce::ScopedValueSetter guard(updating, true);
    for (size_t row = 0; row < envelopeValues.size(); ++row) {
        const double value = accessors[row].getValue();
        if (row == decayFromEndRow)
            envelopeProperties.decayFromEnd.set(value != 0.0);
        else
            (envelopeProperties.*envelopeValues[row].property).set(std::isnan(value) ? 0.0f : float(value));
    }
    elementsRead.emit();
}

void TouchConnectableEnvelopeBase::reportDrags(TouchEnvelope& envelope, size_t row) {
    envelope.handleDragging[size_t(*envelopeValues[row].handle)].connect(
        this, &TouchConnectableEnvelopeBase::setGestureActive, row);
}

// A gesture that was begun also ends if its element has become invalid meanwhile.
void TouchConnectableEnvelopeBase::setGestureActive(bool active, size_t row) {
    if (active == isInGesture[row] || (active && !hasValidElement(row))) return;
    isInGesture[row] = active;
    accessors[row].setGestureActive(active);
}

// Whatever listens to the element may delete this control.
void TouchConnectableEnvelopeBase::writeToElement(float value, size_t row) {
    if (updating || !hasValidElement(row)) return;
    const TrackingPointer<TouchConnectableEnvelopeBase> alive(this);
    updating = true;
    accessors[row].setValue(value);
    if (alive) updating = false;
}

void TouchConnectableEnvelopeBase::writeInGesture(float value, size_t row) {
    if (updating || isInGesture[row]) return writeToElement(value, row);
    const TrackingPointer<TouchConnectableEnvelopeBase> alive(this);
    setGestureActive(true, row);
    if (alive) writeToElement(value, row);
    if (alive) setGestureActive(false, row);
}

}  // namespace Zel
