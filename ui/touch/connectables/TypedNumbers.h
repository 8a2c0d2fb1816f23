#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <optional>

#include "ui/binding/core/DataModelElementAccessor.h"

namespace Zel {

// The element's value for a text that begins with a number. An element that can't parse texts is taken to run
// evenly between the numbers in the texts of its two ends.
double valueForTypedText(const DataModelElementAccessor& accessor, const juce::String& text);

// Lets only such texts into a text editor as can still become one of the element's, and knows what they mean.
class NumericDisplayDataInputFilter final : public juce::TextEditor::InputFilter {
public:
    // The accessor must outlive the filter.
    explicit NumericDisplayDataInputFilter(const DataModelElementAccessor& accessor);

    juce::String filterNewText(juce::TextEditor& editor, const juce::String& newInput) override;

    // Nothing for a text without a number, unless one of the element's texts begins so, such as "-Inf dB".
    // A bare number has the unit that is shown, but milliseconds where that is seconds, and hertz where it is
    // kilohertz. One that lies outside the range gives the nearer end.
    std::optional<double> valueFor(const juce::String& typed) const;

private:
    juce::String completeText(const juce::String& typed) const;
    bool isInRange(const juce::String& text) const;

    const DataModelElementAccessor& accessor;
    const std::shared_ptr<ElementInterface::NumericInputDisplayDataInterface> description;  // may be null
    const juce::String shownUnit;
    juce::String bareUnit;    // of a number that is typed without one
    juce::String lowestUnit;  // at the start of the range
    juce::String allowedCharacters;
    juce::Range<double> range;  // in base units; empty if any text may be typed
};

}  // namespace Zel
