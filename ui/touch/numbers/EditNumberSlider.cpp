#include "ui/touch/numbers/EditNumberSlider.h"

#include "editor/style/Fonts.h"
#include "ui/touch/values/ValueTexts.h"

namespace Zel {

EditNumberSlider::EditNumberSlider(const juce::String& name) : Label(name) {
    setEditable(true, true, true);
    setFont(robotoFont(FontStyle::Bold, 13.0f));
    setRepaintsOnMouseActivity(true);  // for the hint
    EditNumberSlider::updateText();
    EditNumberSlider::enablementChanged();
}

void EditNumberSlider::setValue(float newValue, bool notify) {
    const float previous = std::exchange(value, std::min(maximum, std::max(minimum, newValue)));
    const bool changed = value != previous;
    updateText();
    if (notify && changed) valueListeners.notify(&EditNumberSliderListener::editNumberSliderChanged, this);
}

void EditNumberSlider::setRange(float newMinimum, float newMaximum, float newStepPerPixel) {
    minimum = newMinimum;
    maximum = newMaximum;
    stepPerPixel = newStepPerPixel;
    setValue(value, false);
}

void EditNumberSlider::updateText() {
    const juce::String text = fixedText(value, 1);
    setText(text == "0.0" ? "0" : text, juce::dontSendNotification);
}

void EditNumberSlider::paint(juce::Graphics& g) {
    Label::paint(g);
    if (!isMouseOver() || !isEnabled()) return;
    g.setColour(juce::Colours::white.darker(0.5f));
    drawPlusMinusHint(g, getLocalBounds());
}

void EditNumberSlider::mouseDown(const juce::MouseEvent& event) {
    if (!isEnabled()) return;
    if (event.mods.isAltDown()) setValue(0.0f, true);
    dragStartValue = value;
    event.source.enableUnboundedMouseMovement(true);
}

void EditNumberSlider::mouseDrag(const juce::MouseEvent& event) {
    if (isEnabled() && dragStartValue)
        setValue(*dragStartValue - float(event.getDistanceFromDragStartY()) * stepPerPixel, true);
}

void EditNumberSlider::mouseUp(const juce::MouseEvent& event) {
    dragStartValue.reset();
    if (!event.mods.isAltDown()) Label::mouseUp(event);
}

void EditNumberSlider::enablementChanged() {
    setMouseCursor(isEnabled() ? juce::MouseCursor::UpDownResizeCursor : juce::MouseCursor::NormalCursor);
    repaint();
}

void EditNumberSlider::editorShown(juce::TextEditor* editor) {
    editor->setInputRestrictions(6, "-0123456789.");
    editor->applyFontToAllText(getFont());
}

void EditNumberSlider::textEditorReturnKeyPressed(juce::TextEditor& editor) {
    const float typed = leadingNumber(editor.getText());
    Label::textEditorReturnKeyPressed(editor);  // deletes the editor
    setValue(typed, true);
}

void drawPlusMinusHint(juce::Graphics& g, juce::Rectangle<int> area) {
    const int left = area.getRight() - 8, height = std::max(area.getHeight() - 2, 0);
    const int middle = area.getY() + 1 + height / 2;
    const int plusHalf = std::min(6, height / 2) / 2, minusHalf = std::min(6, height - height / 2) / 2;
    g.fillRect(left, middle - plusHalf - 1, 6, 2);
    g.fillRect(left + 2, middle - 2 * plusHalf, 2, 2 * plusHalf);
    g.fillRect(left, middle + minusHalf - 1, 6, 2);
}

}  // namespace Zel
