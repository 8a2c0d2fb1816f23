#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include "ui/binding/core/DataModelElementAccessor.h"

namespace Zel {

// The element's value for a number in display units, which may be followed by its unit. An element that can't
// parse texts is taken to run evenly between the numbers in the texts of its two ends.
double valueForTypedText(const DataModelElementAccessor& accessor, const juce::String& text);

// Lets only such numbers into a text editor as can still become one of an element's range.
class NumericDisplayDataInputFilter final : public juce::TextEditor::InputFilter {
public:
    using Description = std::shared_ptr<ElementInterface::NumericInputDisplayDataInterface>;

    // Without a description, or with one that found no range in the element's texts, any number may be typed.
    explicit NumericDisplayDataInputFilter(Description description);

    juce::String filterNewText(juce::TextEditor& editor, const juce::String& newInput) override;

    // Clamps the typed number and appends its unit, without which 250 ms could be parsed as 250 s.
    juce::String completeText(const juce::String& typed) const;

private:
    bool accepts(const juce::String& text) const;

    Description description;  // null if any number may be typed
    juce::Range<double> range;
};

}  // namespace Zel
