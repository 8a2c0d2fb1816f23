#include "ui/touch/connectables/classic/ConnectableEditNumberSlider.h"

namespace Zel {

ConnectableEditNumberSlider::ConnectableEditNumberSlider(const BoundsData& bounds, const Data& data,
                                                         PageAssets&, const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds), slider(data, handles.getElement(data.handleName)) {
    addAndMakeVisible(slider);
}

ConnectableEditNumberSlider::SliderComponent::SliderComponent(const Data& data, ElementPointer element)
    : EditNumberSlider(data.name), accessor(element, this), writer(element) {
    setEditable(false, data.editable, data.editable);
    setColour(textColourId, data.textStyle.colour);
    setColour(textWhenEditingColourId, data.textStyle.colour);
    setFont(data.textStyle.font.createFont());
    setJustificationType(data.textStyle.justification);
    valueListeners.addListener(this);
    refresh();
}

ConnectableEditNumberSlider::SliderComponent::~SliderComponent() {
    hideEditor(true);  // it must not outlive its input filter
}

void ConnectableEditNumberSlider::SliderComponent::refresh() {
    const ValueRange range = accessor.isValid() ? accessor.getValueRange() : ValueRange{0.0, 1.0};
    setRange(float(range.start), float(range.end), float(accessor.getIncrement(false)));
    setValue(float(accessor.getValue()), false);
}

void ConnectableEditNumberSlider::SliderComponent::updateText() {
    // Setting the text would close the editor and discard what is being typed.
    if (!isBeingEdited()) setText(accessor.getText().trim(), juce::dontSendNotification);
}

void ConnectableEditNumberSlider::SliderComponent::mouseDown(const juce::MouseEvent& event) {
    const BailOutChecker checker(this);
    writer.setGestureActive(true);
    if (!checker.shouldBailOut()) EditNumberSlider::mouseDown(event);
}

void ConnectableEditNumberSlider::SliderComponent::mouseUp(const juce::MouseEvent& event) {
    const BailOutChecker checker(this);
    writer.setGestureActive(false);
    if (!checker.shouldBailOut()) EditNumberSlider::mouseUp(event);
}

void ConnectableEditNumberSlider::SliderComponent::editorShown(juce::TextEditor* editor) {
    editor->setInputFilter(&inputFilter.emplace(accessor.getNumericInputDisplayData()), false);
    editor->applyFontToAllText(getFont());
    editor->setJustification(getJustificationType());
}

void ConnectableEditNumberSlider::SliderComponent::textEditorReturnKeyPressed(juce::TextEditor& editor) {
    const juce::String typed = editor.getText();
    // The text that was shown is rounded, so writing it back would move the value.
    const bool isNewNumber = typed != getText() && typed.containsAnyOf("0123456789");
    const BailOutChecker checker(this);
    hideEditor(true);
    if (checker.shouldBailOut() || !isNewNumber || !accessor.isValid()) return;
    writer.setValue(valueForTypedText(accessor, inputFilter->completeText(typed)));
}

}  // namespace Zel
