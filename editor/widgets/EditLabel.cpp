/*
 * Sets up the text editor that the label opens for typing, giving it the label's font and the
 * limits passed to the constructor.
 */
#include "editor/widgets/EditLabel.h"

namespace Zel {

EditLabel::EditLabel(const juce::String& name, const juce::String& text, int maximumLength,
                     const juce::String& allowedCharacters)
    : Label(name, text), maximumLength(maximumLength), allowedCharacters(allowedCharacters) {
    setEditable(true, false, false);
}

juce::TextEditor* EditLabel::createEditorComponent() {
    juce::TextEditor* const editor = Label::createEditorComponent();
    editor->applyFontToAllText(getFont());
    // With a maximum length of 0 the allowed characters aren't applied either.
    if (maximumLength != 0) editor->setInputRestrictions(maximumLength, allowedCharacters);
    editor->setIndents(1, 2);
    return editor;
}

}  // namespace Zel
