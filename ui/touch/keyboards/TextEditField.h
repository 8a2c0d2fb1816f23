#pragma once

#include "ui/touch/buttons/TouchDrawableButton.h"
#include "ui/touch/keyboards/TouchKeyboard.h"

namespace Zel {

// One line of text, typed on an on-screen keyboard, a control surface or the computer's keyboard.
class TextEditField : public juce::TextEditor, public HWFocusable, public TypedSignalListener<void> {
public:
    explicit TextEditField(TouchKeyboard* keyboard);  // isn't owned, and may be null

    void insertCharacter(juce::juce_wchar character);
    void deleteBackwards();
    void commit();

    void handleCommand(int command) override;
    bool keyPressed(const juce::KeyPress& key) override;
    bool keyStateChanged(bool) override { return true; }
    void focusGained(FocusChangeType cause) override;
    void focusLost(FocusChangeType cause) override;
    void enablementChanged() override;
    void visibilityChanged() override { moveCaretToEnd(false); }
    void resized() override;

    Signal<juce::String> textEntered;  // a commit with text
    Signal<> closed;                   // a commit without text, or the loss of the keyboard focus

private:
    void takeFocusIfShowing();

    TouchDrawableButton clearButton;
};

}  // namespace Zel
