/*
 * Builds and lays out a row of labelled text editors for an alert window. The number of names
 * decides the layout, and a single editor also gets a button that copies its text. The labels
 * aren't components: paint() draws them in the strip that resized() leaves free above the editors.
 * Return and Escape skip the row and go to the window, which can then react as if it had the focus
 * itself.
 */
#include "editor/widgets/AlertTextEditorRow.h"

namespace Zel {
namespace {
constexpr int rowLabelHeight = 14;
}

void DrexAlertWindowTextEditor::returnPressed() {
    sendToAlertWindow(juce::KeyPress(juce::KeyPress::returnKey, 0, '\n'));
}

void DrexAlertWindowTextEditor::escapePressed() {
    sendToAlertWindow(juce::KeyPress(juce::KeyPress::escapeKey));
}

// The window is two levels up, since the editor's parent is the row. Until the row has been added
// to a window, the key is dropped.
void DrexAlertWindowTextEditor::sendToAlertWindow(const juce::KeyPress& key) {
    const juce::Component* const row = getParentComponent();
    if (row && row->getParentComponent()) row->getParentComponent()->keyPressed(key);
}

AlertTextEditorRow::AlertTextEditorRow(const juce::StringArray& editorNames, const juce::StringArray& labels)
    : labels(labels) {
    for (const juce::String& name : editorNames) {
        juce::TextEditor* const editor = editors.add(std::make_unique<DrexAlertWindowTextEditor>(name));
        editor->setColour(juce::TextEditor::outlineColourId, findColour(juce::ComboBox::outlineColourId));
        editor->setFont(getLookAndFeel().getAlertWindowMessageFont());
        addAndMakeVisible(editor);
    }
    if (editors.size() == 1) {
        copyButton.setButtonText("Copy");
        copyButton.onClick = [this] { copyText(); };
        addAndMakeVisible(copyButton);
    }
    // Comes last because it calls resized(), which needs the editors in place.
    setSize(400, 36);
}

void AlertTextEditorRow::resized() {
    const int width = getWidth();
    // Puts a child below the label strip. At the initial height of 36 it is 36 - 14 = 22 pixels
    // high.
    const auto place = [this](juce::Component* child, int x, int childWidth) {
        child->setBounds(x, rowLabelHeight, childWidth, getHeight() - rowLabelHeight);
    };
    if (editors.size() == 1) {
        // At width 400 the editor ends at 354 and the button runs from 360 to 400, a gap of 6.
        place(editors[0], 0, width - 46);
        place(&copyButton, width - 40, 40);
    } else if (editors.size() == 2) {
        // At width 400 the editors cover 0 to 197 and 203 to 400.
        place(editors[0], 0, width / 2 - 3);
        place(editors[1], width / 2 + 3, width / 2 - 3);
    } else {
        // Two gaps of about 6 pixels are taken off first. At width 400 a third is 129, and the
        // editors start at 0, 200 - 64 = 136 and 271.
        const int third = (width - 12) / 3;
        place(editors[0], 0, third);
        place(editors[1], width / 2 - (width - 12) / 6, third);
        place(editors[2], width - third, third);
    }
}

void AlertTextEditorRow::paint(juce::Graphics& g) {
    g.setColour(findColour(juce::AlertWindow::textColourId));
    g.setFont(getLookAndFeel().getAlertWindowFont());
    for (int i = 0; i < editors.size(); ++i) {
        // The editor's bounds moved up by the label height, so a label follows its editor when the
        // layout changes.
        const auto strip = editors[i]->getBounds().translated(0, -rowLabelHeight).withHeight(rowLabelHeight);
        g.drawFittedText(labels[i], strip, juce::Justification::centredLeft, 1);
    }
}

void AlertTextEditorRow::copyText() {
    editors[0]->selectAll();
    // Copying works on the selection, hence the selection of the whole text before it and the
    // empty one after it.
    editors[0]->copy();
    editors[0]->setHighlightedRegion({});
}

}  // namespace Zel
