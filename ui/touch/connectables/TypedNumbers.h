#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "ui/binding/core/DataModelElementAccessor.h"

namespace Zel {

// The element's value for a text that begins with a number. An element that can't parse texts is taken to run
// evenly between the numbers in the texts of its two ends.
double valueForTypedText(const DataModelElementAccessor& accessor, const juce::String& text);

// Lets only such texts into a text editor as can still become one of the element's, and gives a bare number
// its unit.
class NumericDisplayDataInputFilter final : public juce::TextEditor::InputFilter {
public:
    explicit NumericDisplayDataInputFilter(const DataModelElementAccessor& accessor);

    juce::String filterNewText(juce::TextEditor& editor, const juce::String& newInput) override;

    // The text as it was typed, with a unit, and clamped. A bare number has the unit that is shown, but
    // milliseconds where that is seconds, and hertz where it is kilohertz.
    juce::String completeText(const juce::String& typed) const;

private:
    juce::String completeUnit(const juce::String& typed) const;
    bool isInRange(const juce::String& text) const;

    const std::shared_ptr<ElementInterface::NumericInputDisplayDataInterface> description;  // may be null
    const juce::String shownUnit;
    juce::String allowedCharacters;
    juce::Range<double> range;  // in base units; empty if any number may be typed
};

}  // namespace Zel
