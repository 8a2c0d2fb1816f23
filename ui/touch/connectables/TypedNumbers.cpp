#include "ui/touch/connectables/TypedNumbers.h"

#include "ui/touch/values/ValueTexts.h"

namespace Zel {

double valueForTypedText(const DataModelElementAccessor& accessor, const juce::String& text) {
    if (accessor.supportsValueForText()) return accessor.getValueForText(text);
    const ValueRange range = accessor.getValueRange();
    const ValueRange shown{accessor.getTextForValue(range.start).getDoubleValue(),
                           accessor.getTextForValue(range.end).getDoubleValue()};
    const double number = text.getDoubleValue();
    if (!std::isnormal(shown.span())) return range.clamp(number);
    return range.clamp(range.start + range.span() * (number - shown.start) / shown.span());
}

NumericDisplayDataInputFilter::NumericDisplayDataInputFilter(Description given) {
    if (given) range = juce::Range<double>::between(given->getMinimum(), given->getMaximum());
    if (!range.isEmpty()) description = std::move(given);
}

juce::String NumericDisplayDataInputFilter::filterNewText(juce::TextEditor& editor,
                                                          const juce::String& newInput) {
    const bool isSigned = !description || range.getStart() < 0.0;
    const juce::String input = newInput.retainCharacters(isSigned ? "-0123456789." : "0123456789.");
    const juce::Range<int> selection = editor.getHighlightedRegion();
    const int start = selection.isEmpty() ? editor.getCaretPosition() : selection.getStart();
    return accepts(editor.getText().replaceSection(start, selection.getLength(), input)) ? input
                                                                                         : juce::String();
}

bool NumericDisplayDataInputFilter::accepts(const juce::String& text) const {
    const juce::String afterPoint = text.fromFirstOccurrenceOf(".", false, false);
    if (afterPoint.containsChar('.') || text.lastIndexOfChar('-') > 0) return false;
    if (!description) return true;
    // The first digits of a number lie between 0 and that number, so they may fall short of the range.
    const double number = text.getDoubleValue();
    return number >= std::min(range.getStart(), 0.0) && number <= std::max(range.getEnd(), 0.0) &&
           afterPoint.initialSectionContainingOnly("0123456789").length() <=
               description->getNumDecimalPlaces();
}

juce::String NumericDisplayDataInputFilter::completeText(const juce::String& typed) const {
    if (!description) return typed;
    const double number = range.clipValue(description->getValueForText(typed));
    return fixedText(number, description->getNumDecimalPlaces()) + description->getUnit();
}

}  // namespace Zel
