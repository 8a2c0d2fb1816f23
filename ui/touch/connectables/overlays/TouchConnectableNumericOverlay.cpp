#include "ui/touch/connectables/overlays/TouchConnectableNumericOverlay.h"

#include "ui/binding/core/DisplayNumber.h"
#include "ui/touch/connectables/TypedNumbers.h"

namespace Zel {

TouchConnectableNumericOverlay::TouchConnectableNumericOverlay(const BoundsData& bounds, const Data& data,
                                                               PageAssets&, const ResolvedHandles& handles,
                                                               const OverlayActionList& actions,
                                                               OverlaySupport& support)
    : TouchConnectableOverlay(actions, support),
      ConnectableComponent(data.name, handles, bounds),
      accessor(handles.getElement(data.handleName), this),
      titlebar(accessor.getName()),
      writer(accessor.getElement()) {
    updateRange();
    updateValue();
    editor.userValueChanged.connect(
        &writer, [this] { writer.setValue(valueForTypedText(accessor, editor.getShownText())); });
    editor.gestureActive.connect(&writer, &ElementWriter::setGestureActive);
    editor.doneSignal.connect(this, [this] { runCloseActions(); });

    titlebar.setBounds(0, 0, 1280, TouchOverlayTitlebar::standardHeight);
    editor.setBounds(51, 200, 698, 500);
    editor.keyboard.setBounds(800, 0, 480, 800);
    addAndMakeVisible(titlebar);
    addAndMakeVisible(editor);
    addAndMakeVisible(editor.keyboard);
    setInterceptsMouseClicks(false, true);
}

void TouchConnectableNumericOverlay::handleChange(ElementChange change, const ElementPointer&) {
    if (change != ElementChange::Value) updateRange();
    updateValue();
}

void TouchConnectableNumericOverlay::updateRange() {
    description = accessor.getNumericInputDisplayData();
    if (!description) return;
    editor.setCoarseStep(float(description->getCoarseIncrement()));
    editor.setFineStep(float(description->getFineIncrement()));

    // Setting the range drops what is being typed, which automation must not do.
    const std::tuple format(float(description->getMinimum()), float(description->getMaximum()),
                            description->getNumDecimalPlaces());
    if (format == std::tuple(editor.getMinimum(), editor.getMaximum(), editor.decimals)) return;
    const auto& [minimum, maximum, decimals] = format;
    editor.decimals = decimals;
    editor.setRange(minimum, maximum);
}

void TouchConnectableNumericOverlay::updateValue() {
    if (!description) return editor.setValue(float(accessor.getValue()));
    const DisplayNumber shown = parseDisplayText(accessor.getText()).inBaseUnit();
    editor.unit = shown.unit.isEmpty() ? description->getUnit() : shown.unit;
    editor.setValue(float(shown.number));
    editor.valueChanged();  // for the unit
}

}  // namespace Zel
