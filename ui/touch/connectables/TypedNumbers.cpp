#include "ui/touch/connectables/TypedNumbers.h"

#include "ui/binding/core/DisplayNumber.h"
#include "ui/touch/values/ValueTexts.h"

namespace Zel {

namespace {

constexpr const char* digits = "0123456789";

double numberIn(const juce::String& text) {
    return parseDisplayText(text).inBaseUnit().number;
}

juce::String withUnit(const juce::String& text, const juce::String& unit) {
    return parseDisplayText(text).unit.isEmpty() ? text + unit : text;
}

}  // namespace

double valueForTypedText(const DataModelElementAccessor& accessor, const juce::String& text) {
    if (accessor.supportsValueForText()) return accessor.getValueForText(text);
    const ValueRange range = accessor.getValueRange();
    const ValueRange shown{numberIn(accessor.getTextForValue(range.start)),
                           numberIn(accessor.getTextForValue(range.end))};
    const double number = numberIn(text);
    if (!std::isnormal(shown.span())) return range.clamp(number);
    return range.clamp(range.start + range.span() * (number - shown.start) / shown.span());
}

NumericDisplayDataInputFilter::NumericDisplayDataInputFilter(const DataModelElementAccessor& accessor)
    : accessor(accessor),
      description(accessor.getNumericInputDisplayData()),
      shownUnit(parseDisplayText(accessor.getText()).unit) {
    const ValueRange values = accessor.getValueRange();
    const juce::String first = accessor.getTextForValue(values.start),
                       last = accessor.getTextForValue(values.end);
    const DisplayNumber one = DisplayNumber{1.0, shownUnit}.inBaseUnit();
    bareUnit = one.number > 1.0 ? one.unit : shownUnit;
    lowestUnit = parseDisplayText(first).unit;
    // Texts such as "32" to "8/4" aren't the ends of one scale.
    if (description && parseDisplayText(last).inBaseUnit().unit == description->getUnit())
        range = {description->getMinimum(), description->getMaximum()};
    const juce::String middle = accessor.getTextForValue(values.start + 0.5 * values.span());  // as "<C>"
    const juce::String words = (first + middle + last + shownUnit).removeCharacters("+-");
    allowedCharacters = digits + juce::String(range.getStart() < 0.0 ? ".-" : ".") + words.toLowerCase() +
                        words.toUpperCase();
}

juce::String NumericDisplayDataInputFilter::filterNewText(juce::TextEditor& editor,
                                                          const juce::String& newInput) {
    juce::String input = newInput.replaceCharacter(',', '.');
    if (!range.isEmpty()) input = input.retainCharacters(allowedCharacters);
    const juce::Range<int> selection = editor.getHighlightedRegion();
    const int start = selection.isEmpty() ? editor.getCaretPosition() : selection.getStart();
    const juce::String text = editor.getText().replaceSection(start, selection.getLength(), input);

    if (text.indexOfChar('.') != text.lastIndexOfChar('.') || text.lastIndexOfChar('-') > 0) return {};
    if (range.isEmpty() || !input.containsAnyOf(digits)) return input;
    // The first digits of a number lie between 0 and that number, so they may fall short of the range. Its
    // unit may follow: "117 us" begins with more than the 100 ms that a scale may end with.
    const double number = std::min(numberIn(withUnit(text, bareUnit)), numberIn(withUnit(text, lowestUnit)));
    const int decimals = std::max(2, description->getNumDecimalPlaces());  // "2.5 s" where "300 ms" is shown
    const bool fits = number >= std::min(range.getStart(), 0.0) && number <= std::max(range.getEnd(), 0.0) &&
                      parseDisplayText(text).decimals <= decimals;
    return fits ? input : juce::String();
}

std::optional<double> NumericDisplayDataInputFilter::valueFor(const juce::String& typed) const {
    const juce::String text = typed.trim();
    if (text.containsAnyOf(digits)) return valueForTypedText(accessor, completeText(text));
    const double value = valueForTypedText(accessor, text);
    const bool isName =
        text.isNotEmpty() && accessor.getTextForValue(value).trim().startsWithIgnoreCase(text);
    return isName ? std::optional(value) : std::nullopt;
}

juce::String NumericDisplayDataInputFilter::completeText(const juce::String& typed) const {
    if (description && range.isEmpty()) return typed;  // a note length has no unit
    juce::String text = withUnit(typed, bareUnit);
    if (isInRange(text)) return text;
    // A 5 that is typed over "2.50 kHz" can't mean 5 Hz.
    if (text != typed && isInRange(typed + shownUnit)) return typed + shownUnit;
    return fixedText(range.clipValue(numberIn(text)), description->getNumDecimalPlaces()) +
           description->getUnit();
}

bool NumericDisplayDataInputFilter::isInRange(const juce::String& text) const {
    const double number = numberIn(text);
    return range.isEmpty() || range.clipValue(number) == number;
}

}  // namespace Zel
