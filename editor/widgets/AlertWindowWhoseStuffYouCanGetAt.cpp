/*
 * Adds rows of text editors to an alert window and finds its buttons by their return value. The
 * three public add methods differ in the number of names they pass to addRow(), which creates the
 * row and shows it in the window. The pointers they return belong to the row and are valid for as
 * long as the window exists.
 */
#include "editor/widgets/AlertWindowWhoseStuffYouCanGetAt.h"

namespace Zel {

juce::TextEditor* AlertWindowWhoseStuffYouCanGetAt::addTextEditorWithCopyButton(const juce::String& name,
                                                                                const juce::String& label) {
    // A single name is what makes the row add its "Copy" button.
    return addRow(juce::StringArray(name), juce::StringArray(label)).getEditor(0);
}

std::array<juce::TextEditor*, 2> AlertWindowWhoseStuffYouCanGetAt::addTwoTextEditors(
    const juce::String& name1, const juce::String& name2, const juce::String& label1,
    const juce::String& label2) {
    const AlertTextEditorRow& row = addRow({name1, name2}, {label1, label2});
    return {row.getEditor(0), row.getEditor(1)};
}

std::array<juce::TextEditor*, 3> AlertWindowWhoseStuffYouCanGetAt::addThreeTextEditors(
    const juce::String& name1, const juce::String& name2, const juce::String& name3,
    const juce::String& label1, const juce::String& label2, const juce::String& label3) {
    const AlertTextEditorRow& row = addRow({name1, name2, name3}, {label1, label2, label3});
    return {row.getEditor(0), row.getEditor(1), row.getEditor(2)};
}

// JUCE stores a button's return value as its command ID. The search covers direct children, so the
// "Copy" button inside a row isn't found. If several buttons share a value, the first child wins.
juce::Button* AlertWindowWhoseStuffYouCanGetAt::getButtonWithReturnValue(int value) const {
    for (juce::Component* child : getChildren())
        if (auto* button = dynamic_cast<juce::Button*>(child); button && button->getCommandID() == value)
            return button;
    return nullptr;
}

AlertTextEditorRow& AlertWindowWhoseStuffYouCanGetAt::addRow(const juce::StringArray& names,
                                                             const juce::StringArray& labels) {
    AlertTextEditorRow* const row = rows.add(std::make_unique<AlertTextEditorRow>(names, labels));
    // The window doesn't take ownership of a custom component, so the row is kept in the array.
    addCustomComponent(row);
    return *row;
}

}  // namespace Zel
