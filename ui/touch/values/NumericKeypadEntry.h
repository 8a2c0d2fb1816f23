#pragma once

#include <juce_core/juce_core.h>

#include <string>

#include "plugin/signals/Property.h"

namespace Zel {

// A number that is being typed as on a calculator: digits enter from the right, and the decimal point stays
// where it is. With two fraction digits, 1, 2, 3 gives "1.23".
class NumericKeypadEntry : public TypedSignalListener<void> {
public:
    NumericKeypadEntry();

    // Clears the number but leaves the text property as it is. There is always at least one integer digit.
    void configure(unsigned integerDigits, unsigned fractionDigits, bool unsignedOnly);
    void reset();

    void typeDigit(unsigned digit);  // 0 to 9; starts a new number when this one is full
    void toggleSign();
    void backspace();
    void setFromText(const juce::String& newText);  // leaves the text property as it is

    juce::String getText() const;  // empty unless typing
    bool isTyping() const { return typing; }

    // The formatted number. A text that is set from outside is parsed and formatted again.
    Property<juce::String> text;

private:
    void clearNumber();
    void updateText();
    juce::String textFilter(const juce::String& newText);

    size_t integerDigits = 1;
    std::string digits = "0";  // the integer part, then the fraction
    bool unsignedOnly = true;
    bool positive = true;
    bool typing = false;
    bool updating = false;
};

}  // namespace Zel
