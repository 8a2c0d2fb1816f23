#include "ui/touch/keyboards/TextEditField.h"

#include "ui/touch/look/Drawing.h"
#include "ui/touch/look/TouchImages.h"

namespace Zel {

TextEditField::TextEditField(TouchKeyboard* keyboard)
    : clearButton("clearButton", touchImage(TouchImage::Clear), TouchDrawing::unscaled,
                  [this] { setText({}); }) {
    setColour(textColourId, TouchPalette::grey12);
    setColour(highlightColourId, TouchPalette::grey12);
    setColour(highlightedTextColourId, TouchPalette::blueGrey);

    using enum TouchDrawableButton::DrawableColour;
    clearButton.setDrawableColour(NormalBackground, TouchPalette::blueGrey);
    clearButton.setDrawableColour(PressedBackground, TouchPalette::grey12.withAlpha(0.75f));
    clearButton.disabledAlpha = 1.0f;  // the field is dimmed as a whole
    addAndMakeVisible(clearButton);

    if (!keyboard) return;
    keyboard->characterTyped.connect(this, &TextEditField::insertCharacter);
    keyboard->backspacePressed.connect(this, &TextEditField::deleteBackwards);
    keyboard->doItPressed.connect(this, &TextEditField::commit);
}

void TextEditField::takeFocusIfShowing() {
    if (isShowing()) grabKeyboardFocus();
}

void TextEditField::insertCharacter(juce::juce_wchar character) {
    insertTextAtCaret(juce::String::charToString(character));
    takeFocusIfShowing();
}

void TextEditField::deleteBackwards() {
    TextEditor::deleteBackwards(false);
    takeFocusIfShowing();
}

void TextEditField::commit() {
    if (isEmpty())
        closed.emit();
    else
        textEntered.emit(getText());
}

void TextEditField::handleCommand(int command) {
    if (HWCommand::isDigit(command))
        insertCharacter(juce::juce_wchar('0' + command));
    else if (command == HWCommand::enter)
        commit();
}

// Every key counts as used, so that none reaches the host while a name is being typed.
bool TextEditField::keyPressed(const juce::KeyPress& key) {
    constexpr juce::juce_wchar deleteCharacter = 0x7f;
    const juce::juce_wchar character = key.getTextCharacter();
    if (key.isKeyCode(juce::KeyPress::returnKey))
        commit();
    else if (key.isKeyCode(juce::KeyPress::backspaceKey))
        deleteBackwards();
    else if (character >= ' ' && character != deleteCharacter)
        insertCharacter(character);
    return true;
}

void TextEditField::focusGained(FocusChangeType cause) {
    TextEditor::focusGained(cause);
    grabFocus();
}

void TextEditField::focusLost(FocusChangeType cause) {
    TextEditor::focusLost(cause);
    closed.emit();
}

void TextEditField::enablementChanged() {
    TextEditor::enablementChanged();
    setAlpha(isEnabled() ? 1.0f : TouchControl::defaultDisabledAlpha);
    if (isEnabled())
        for (juce::Component* child : getChildren()) child->setEnabled(true);
}

void TextEditField::resized() {
    clearButton.setBounds(getWidth() - getHeight(), 0, getHeight(), getHeight());
    applyFontToAllText(titilliumWebFont(FontStyle::Light, 57.8f));
    setIndents(getWidth() / 50, 11 * getHeight() / 50);
    TextEditor::resized();
}

}  // namespace Zel
