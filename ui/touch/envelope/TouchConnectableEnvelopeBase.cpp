/*
 * Copies values between elements and envelope properties in both directions. Element changes
 * refresh all properties at once, and property edits go out through one writer per row. Both paths
 * share the flag updating, which stops a value from returning to where it came from. A derived
 * class reads the elements first and enables writing last.
 */
#include "ui/touch/envelope/TouchConnectableEnvelopeBase.h"

namespace Zel {

TouchConnectableEnvelopeBase::TouchConnectableEnvelopeBase(const EnvelopeCommonData& data,
                                                           const ResolvedHandles& handles) {
    for (size_t row = 0; row < envelopeValues.size(); ++row) {
        // Rows that the type lacks keep an empty writer, which reportDrags checks before it
        // connects anything.
        if (!envelopeValues[row].isPresent(data.envelopeType)) continue;
        accessors[row] = {handles.getElement(data.handleNames[row]), this};
        writers[row].emplace(accessors[row].getElement());
    }
}

// The writers go on to end open gestures, and their elements may notify in response.
TouchConnectableEnvelopeBase::~TouchConnectableEnvelopeBase() {
    // Stays set, so notifications during destruction return before they touch the properties or
    // emit elementsRead.
    updating = true;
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
    // Setting a property calls writePropertyToElement once edits are connected; the flag makes it
    // return at once. The guard resets the flag on leaving.
    const juce::ScopedValueSetter guard(updating, true);
    for (size_t row = 0; row < envelopeValues.size(); ++row) {
        const double value = accessors[row].getValue();
        if (row == decayFromEndRow)
            envelopeProperties.decayFromEnd.set(value != 0.0);
        else
            (envelopeProperties.*envelopeValues[row].property).set(std::isnan(value) ? 0.0f : float(value));
    }
    // Emitted while the guard still holds, so properties that a listener changes in response
    // aren't written to the elements.
    elementsRead.emit();
}

// A gesture that was begun also ends if its element has become invalid meanwhile.
void TouchConnectableEnvelopeBase::reportDrags(TouchEnvelope& envelope, size_t row) {
    if (!writers[row]) return;
    // Rows that share a handle each connect to its signal, so dragging a handle with two values
    // opens a gesture for both.
    envelope.handleDragging[size_t(*envelopeValues[row].handle)].connect(this, [this, row](bool isDragging) {
        writers[row]->setGestureActive(isDragging && hasValidElement(row));
    });
}

void TouchConnectableEnvelopeBase::writeEditsToElements() {
    for (size_t row = 0; row < envelopeValues.size(); ++row)
        if (envelopeValues[row].handle)
            (envelopeProperties.*envelopeValues[row].property)
                .connect(this, &TouchConnectableEnvelopeBase::writePropertyToElement, row);
    // This row has no handle, so the loop above skips it; its bool travels as 1 or 0.
    envelopeProperties.decayFromEnd.connect(
        this, [this](bool fromEnd) { writePropertyToElement(fromEnd ? 1.0f : 0.0f, decayFromEndRow); });
}

// Whatever listens to the element may delete this control.
void TouchConnectableEnvelopeBase::writePropertyToElement(float value, size_t row) {
    if (updating || !hasValidElement(row)) return;
    const TrackingPointer<TouchConnectableEnvelopeBase> alive(this);
    // Set by hand because a scoped guard would write to this object on leaving, even if setValue
    // had led to its deletion. While it is set, the element's own notification is ignored, so the
    // property keeps the edited value.
    updating = true;
    writers[row]->setValue(value);
    if (alive) updating = false;
}

}  // namespace Zel
