#include "ui/touch/numbers/EditNumberSlider.h"

#include "editor/style/Fonts.h"
#include "ui/touch/values/ValueTexts.h"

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

EditNumberSlider::EditNumberSlider(const juce::String& name) : Label(name) {
    setEditable(true, true, true);
    setFont(robotoFont(FontStyle::Bold, 13.0f));
    setRepaintsOnMouseActivity(true);  // for the hint
    EditNumberSlider::enablementChanged();
    EditNumberSlider::updateText();
}

void EditNumberSlider::setValue(float newValue, bool notify) {
    const float previous = std::exchange(value, clampToRange(newValue));
    const bool isNew = value != previous;
    updateText();
    const auto keptAlive = listeners;
    if (notify && isNew) keptAlive->notify(&EditNumberSliderListener::editNumberSliderChanged, this);
}

void EditNumberSlider::setRange(float newMinimum, float newMaximum, float newStepPerPixel) {
    minimum = newMinimum;
    maximum = newMaximum;
    stepPerPixel = newStepPerPixel;
    if (value != clampToRange(value)) setValue(value, false);
}

void EditNumberSlider::updateText() {
    const juce::String text = fixedText(value, 1);
    setText(text == "0.0" ? "0" : text, juce::dontSendNotification);
}

void EditNumberSlider::paint(juce::Graphics& g) {
    Label::paint(g);
    if (isMouseOver() && isEnabled()) drawPlusMinusHint(g, getLocalBounds());
}

void EditNumberSlider::enablementChanged() {
    setMouseCursor(isEnabled() ? juce::MouseCursor::UpDownResizeCursor : juce::MouseCursor::NormalCursor);
    repaint();
}

// Whatever notifies may delete the slider, and so comes last.

void EditNumberSlider::mouseDown(const juce::MouseEvent& event) {
    if (!isEnabled()) return;
    unboundedDrag.begin(event);
    dragStartValue = event.mods.isAltDown() ? clampToRange(getResetValue()) : value;
    setValue(*dragStartValue, true);
}

void EditNumberSlider::mouseDrag(const juce::MouseEvent& event) {
    if (isEnabled() && dragStartValue)
        setValue(*dragStartValue - float(event.getDistanceFromDragStartY()) * stepPerPixel, true);
}

void EditNumberSlider::mouseUp(const juce::MouseEvent& event) {
    dragStartValue.reset();
    if (!event.mods.isAltDown()) Label::mouseUp(event);  // may open the text editor
}

void EditNumberSlider::editorShown(juce::TextEditor* editor) {
    editor->setInputRestrictions(6, "-0123456789.");
    editor->applyFontToAllText(getFont());
}

void EditNumberSlider::textEditorReturnKeyPressed(juce::TextEditor& editor) {
    const float typed = leadingNumber(editor.getText());
    Label::textEditorReturnKeyPressed(editor);  // closes the editor
    setValue(typed, true);
}

}  // namespace Zel
