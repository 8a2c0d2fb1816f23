/*
 * Keeps a typed number as a fixed-length string of digits and formats it on demand. Keypad edits
 * change the digits or the sign and publish the result through updateText. A text set from outside
 * goes through textFilter instead, which parses it and returns the formatted form; the updating
 * flag tells the two paths apart.
 */
#include "ui/touch/values/NumericKeypadEntry.h"

#include <algorithm>

namespace Zel {

NumericKeypadEntry::NumericKeypadEntry()
    : text({}, [this](const juce::String& newText) { return textFilter(newText); }) {}

void NumericKeypadEntry::configure(unsigned newIntegerDigits, unsigned fractionDigits, bool newUnsignedOnly) {
    integerDigits = std::max(newIntegerDigits, 1u);
    // Characters added here are nulls until clearNumber overwrites them with zeros.
    digits.resize(integerDigits + fractionDigits);
    unsignedOnly = newUnsignedOnly;
    clearNumber();
}

void NumericKeypadEntry::clearNumber() {
    std::ranges::fill(digits, '0');
    positive = true;
    typing = false;
}

void NumericKeypadEntry::reset() {
    clearNumber();
    updateText();
}

void NumericKeypadEntry::typeDigit(unsigned digit) {
    if (digit > 9) return;
    // A non-zero first digit means that the number is full. Starting over drops the sign too.
    if (digits.front() != '0') clearNumber();
    digits = digits.substr(1) + char('0' + digit);
    typing = true;
    updateText();
}

void NumericKeypadEntry::toggleSign() {
    positive = unsignedOnly || !positive;
    typing = true;
    updateText();
}

void NumericKeypadEntry::backspace() {
    digits = '0' + digits.substr(0, digits.size() - 1);
    typing = true;
    updateText();
}

void NumericKeypadEntry::setFromText(const juce::String& newText) {
    clearNumber();
    if (newText.isEmpty()) return;

    const auto digitsOf = [](const juce::String& part) {
        return part.retainCharacters("0123456789").toStdString();
    };
    // The padding keeps the substr below in range. With three integer and two fraction digits,
    // "1234.567" becomes "234.56": high digits are lost and the fraction is cut, not rounded.
    const auto whole =
        std::string(integerDigits, '0') + digitsOf(newText.upToFirstOccurrenceOf(".", false, false));
    const auto fraction = digitsOf(newText.fromFirstOccurrenceOf(".", false, false));
    const size_t length = digits.size();
    digits = whole.substr(whole.size() - integerDigits) + fraction;
    digits.resize(length, '0');
    positive = unsignedOnly || !newText.containsChar('-');
    typing = true;
}

juce::String NumericKeypadEntry::getText() const {
    if (!typing) return {};
    // For all zeros the search gives npos, so the limit keeps the last integer digit, as in
    // "0.00".
    const size_t first = std::min(digits.find_first_not_of('0'), integerDigits - 1);
    std::string result = (positive ? "" : "-") + digits.substr(first, integerDigits - first);
    if (digits.size() > integerDigits) result += '.' + digits.substr(integerDigits);
    return result;
}

void NumericKeypadEntry::updateText() {
    const juce::ScopedValueSetter<bool> guard(updating, true);
    text.set(getText());
}

juce::String NumericKeypadEntry::textFilter(const juce::String& newText) {
    if (updating || newText == text.get()) return newText;
    setFromText(newText);
    return getText();
}

}  // namespace Zel
