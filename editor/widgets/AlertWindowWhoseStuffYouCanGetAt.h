#pragma once

#include <array>

#include "editor/widgets/AlertTextEditorRow.h"

namespace Zel {

// An alert window whose owner can reach its buttons and text editors after construction.
class AlertWindowWhoseStuffYouCanGetAt : public juce::AlertWindow {
public:
    using juce::AlertWindow::AlertWindow;

    // Each adds one row. The window owns the editors. Nothing here calls these three.
    juce::TextEditor* addTextEditorWithCopyButton(const juce::String& name, const juce::String& label);
    std::array<juce::TextEditor*, 2> addTwoTextEditors(const juce::String& name1, const juce::String& name2,
                                                       const juce::String& label1,
                                                       const juce::String& label2);
    std::array<juce::TextEditor*, 3> addThreeTextEditors(const juce::String& name1, const juce::String& name2,
                                                         const juce::String& name3,
                                                         const juce::String& label1,
                                                         const juce::String& label2,
                                                         const juce::String& label3);

    // Returns null if no button was added with that value.
    juce::Button* getButtonWithReturnValue(int value) const;

private:
    AlertTextEditorRow& addRow(const juce::StringArray& names, const juce::StringArray& labels);

    juce::OwnedArray<AlertTextEditorRow> rows;
};

}  // namespace Zel
