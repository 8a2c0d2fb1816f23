#include "ui/touch/connectables/classic/ConnectableEditNumberSlider.h"

namespace Zel {

namespace {

// A small plus above a minus at the right end of the area.
void drawPlusMinusHint(juce::Graphics& g, juce::Rectangle<int> area) {
    const int left = area.getRight() - 8, height = std::max(area.getHeight() - 2, 0);
    const int middle = area.getY() + 1 + height / 2;
    const int plusHalf = std::min(6, height / 2) / 2, minusHalf = std::min(6, height - height / 2) / 2;
    g.setColour(juce::Colours::white.darker(0.5f));
    g.fillRect(left, middle - plusHalf - 1, 6, 2);
    g.fillRect(left + 2, middle - 2 * plusHalf, 2, 2 * plusHalf);
    g.fillRect(left, middle + minusHalf - 1, 6, 2);
}

}  // namespace

ConnectableEditNumberSlider::ConnectableEditNumberSlider(const BoundsData& bounds, const Data& data,
                                                         PageAssets&, const ResolvedHandles& handles)
    : ConnectableComponent(data.name, handles, bounds), slider(data, handles.getElement(data.handleName)) {
    addAndMakeVisible(slider);
}

ConnectableEditNumberSlider::SliderComponent::SliderComponent(const Data& data, ElementPointer element)
    : Label(data.name), accessor(element, this), writer(element) {
    setEditable(false, data.editable, data.editable);
    setWantsKeyboardFocus(false);  // its text editor does
    setColour(textColourId, data.textStyle.colour);
    setColour(textWhenEditingColourId, data.textStyle.colour);
    setFont(data.textStyle.font.createFont());
    setJustificationType(data.textStyle.justification);
    setRepaintsOnMouseActivity(true);  // for the hint
    SliderComponent::enablementChanged();
    refresh();
}

ConnectableEditNumberSlider::SliderComponent::~SliderComponent() {
    hideEditor(true);  // it must not outlive its input filter
}

void ConnectableEditNumberSlider::SliderComponent::refresh() {
    // Setting the text would close the editor and discard what is being typed.
    if (!isBeingEdited()) setText(accessor.getText().trim(), juce::dontSendNotification);
}

void ConnectableEditNumberSlider::SliderComponent::paint(juce::Graphics& g) {
    Label::paint(g);
    if (isMouseOver() && isEnabled()) drawPlusMinusHint(g, getLocalBounds());
}

void ConnectableEditNumberSlider::SliderComponent::enablementChanged() {
    setMouseCursor(isEnabled() ? juce::MouseCursor::UpDownResizeCursor : juce::MouseCursor::NormalCursor);
    repaint();
}

// Whatever writes may destroy this control, and so comes last.

void ConnectableEditNumberSlider::SliderComponent::mouseDown(const juce::MouseEvent& event) {
    if (!isEnabled()) return;
    unboundedDrag.begin(event);
    dragStartValue = event.mods.isAltDown() ? accessor.getDefaultValue() : accessor.getValue();
    const BailOutChecker checker(this);
    writer.setGestureActive(true);
    if (event.mods.isAltDown() && !checker.shouldBailOut()) writer.setValue(dragStartValue);
}

void ConnectableEditNumberSlider::SliderComponent::mouseDrag(const juce::MouseEvent& event) {
    if (!isEnabled()) return;
    const double distance = event.getDistanceFromDragStartY() * accessor.getIncrement(false);
    const double value = accessor.getValueRange().clamp(dragStartValue - distance);
    if (value != accessor.getValue()) writer.setValue(value);
}

void ConnectableEditNumberSlider::SliderComponent::mouseUp(const juce::MouseEvent& event) {
    const BailOutChecker checker(this);
    writer.setGestureActive(false);
    if (!checker.shouldBailOut()) Label::mouseUp(event);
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
