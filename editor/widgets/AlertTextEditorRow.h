#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Zel {

// Passes Return and Escape on to the alert window that holds its row.
class DrexAlertWindowTextEditor final : public juce::TextEditor {
public:
    using juce::TextEditor::TextEditor;

    void returnPressed() override;
    void escapePressed() override;

private:
    void sendToAlertWindow(const juce::KeyPress& key);
};

// A row of an alert window: two or three text editors side by side, or one with a "Copy" button. Each has a
// label above it.
class AlertTextEditorRow final : public juce::Component {
public:
    AlertTextEditorRow(const juce::StringArray& editorNames, const juce::StringArray& labels);

    juce::TextEditor* getEditor(int index) const { return editors[index]; }

    void resized() override;
    void paint(juce::Graphics& g) override;

private:
    void copyText();

    const juce::StringArray labels;
    juce::OwnedArray<DrexAlertWindowTextEditor> editors;
    juce::TextButton copyButton{"dlg"};
};

}  // namespace Zel
