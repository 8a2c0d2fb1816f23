#include "ui/touch/connectables/classic/ConnectableEditNumberSlider.h"

namespace Zel {

ConnectableEditNumberSlider::ConnectableEditNumberSlider(const BoundsData& bounds, const Data& data,
                                                         PageAssets&, const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds), slider(data, handles.getElement(data.handleName)) {
    addAndMakeVisible(slider);
}

ConnectableEditNumberSlider::SliderComponent::SliderComponent(const ConnectableEditNumberSliderData& data,
                                                              ElementPointer element)
    : EditNumberSlider(data.name), accessor(element, this), writer(element) {
    setEditable(false, data.editable, data.editable);
    setWantsKeyboardFocus(false);  // its text editor does
    setColour(textColourId, data.textStyle.colour);
    setColour(textWhenEditingColourId, data.textStyle.colour);
    setFont(data.textStyle.font.createFont());
    setJustificationType(data.textStyle.justification);
    addListener(this);
    refresh();
}

ConnectableEditNumberSlider::SliderComponent::~SliderComponent() {
    hideEditor(true);  // it must not outlive its input filter
}

void ConnectableEditNumberSlider::SliderComponent::refresh() {
    const ValueRange range = accessor.getValueRange();
    setRange(float(std::min(range.start, range.end)), float(std::max(range.start, range.end)),
             float(accessor.getIncrement(false)));
    setValue(float(accessor.getValue()), false);
}

void ConnectableEditNumberSlider::SliderComponent::updateText() {
    // Setting the text would close the editor and discard what is being typed.
    if (!isBeingEdited()) setText(accessor.getText().trim(), juce::dontSendNotification);
}

// Whatever writes may destroy this control, and so comes last.

void ConnectableEditNumberSlider::SliderComponent::mouseDown(const juce::MouseEvent& event) {
    if (!isEnabled()) return;
    refresh();  // the element may have rounded what it was given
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
    editor->setInputFilter(&inputFilter.emplace(accessor), false);
    editor->applyFontToAllText(getFont());
    editor->setJustification(getJustificationType());
}

void ConnectableEditNumberSlider::SliderComponent::textEditorReturnKeyPressed(juce::TextEditor& editor) {
    // The text that was shown is rounded, so writing it back would move the value.
    const juce::String typed = editor.getText();
    const auto value = typed == getText() ? std::nullopt : inputFilter->valueFor(typed);
    const BailOutChecker checker(this);
    hideEditor(true);
    if (value && !checker.shouldBailOut() && accessor.isValid()) writer.setValue(*value);
}

}  // namespace Zel
