#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Zel {

// The text of a combo box whose name can be typed in. A single click edits it, and losing focus keeps the
// edit.
class EditLabel final : public juce::Label {
public:
    // A maximum length of 0 accepts any text.
    EditLabel(const juce::String& name, const juce::String& text, int maximumLength,
              const juce::String& allowedCharacters);

private:
    juce::TextEditor* createEditorComponent() override;

    const int maximumLength;
    const juce::String allowedCharacters;
};

}  // namespace Zel
