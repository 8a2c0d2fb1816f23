/*
 * Feeds a keypad entry with keys and with whole texts and checks the text it shows. Digits shift
 * in from the right, as in a fixed-point number.
 */
#include <gtest/gtest.h>

#include "ui/touch/values/NumericKeypadEntry.h"

namespace Zel {
namespace {

TEST(NumericKeypadEntry, TypesLikeACalculator) {
    const struct {
        unsigned integerDigits, fractionDigits;
        bool unsignedOnly;
        std::string keys;  // '<' is backspace
        const char* text;
    } cases[] = {
        {3, 2, false, "", ""},        {3, 2, false, "123", "1.23"}, {3, 2, false, "1234<", "1.23"},
        {3, 2, false, "-5", "-0.05"}, {2, 0, false, "-123", "3"},   {2, 0, true, "-", "0"},
        {2, 0, true, "<", "0"},       {0, 0, true, "47", "7"},      {2, 0, false, "007--", "7"},
    };
    for (const auto& row : cases) {
        NumericKeypadEntry entry;
        entry.configure(row.integerDigits, row.fractionDigits, row.unsignedOnly);
        for (const char key : row.keys) {
            if (key == '<')
                entry.backspace();
            else if (key == '-')
                entry.toggleSign();
            else
                entry.typeDigit(unsigned(key - '0'));
        }
        EXPECT_EQ(entry.text.get(), row.text) << row.keys;
        EXPECT_EQ(entry.isTyping(), !row.keys.empty());
        entry.reset();
        EXPECT_EQ(entry.text.get(), "");
    }
}

TEST(NumericKeypadEntry, FitsTextsFromOutsideToItsFormat) {
    NumericKeypadEntry entry;
    entry.configure(3, 2, false);
    // The last three integer digits and the first two fraction digits survive, cut off rather than
    // rounded.
    for (const auto& [given, shown] :
         {std::pair{"-12345.678 dB", "-345.67"}, {"7", "7.00"}, {".5", "0.50"}, {"", ""}}) {
        entry.text.set(given);
        EXPECT_EQ(entry.text.get(), shown);
    }
}

}  // namespace
}  // namespace Zel
