/*
 * Scans a line by a form and splits text into lines. For each field, matchUpToField consumes the
 * literal text in both form and line and sets width, then the read for the variable's type takes
 * the value off rest. The two share rest and width, so they must alternate in this order. Numbers
 * go through std::from_chars, which ignores the locale.
 */
#include "engine/util/LineScanner.h"

#include <algorithm>
#include <charconv>
#include <limits>

namespace Zel::H3M {

namespace {

bool isSpace(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}

void skipSpace(std::string_view& text) {
    while (!text.empty() && isSpace(text.front())) text.remove_prefix(1);
}

// Whether a number that its type can't hold is too small rather than too large.
bool isTiny(std::string_view number) {
    // Expects text that from_chars found out of range, so a digit or sign follows any exponent
    // letter: "1e-50" is tiny, "1e50" is not.
    const size_t exponent = number.find_first_of("eE");
    if (exponent != number.npos) return number[exponent + 1] == '-';
    // Without an exponent, only a number whose first character after sign and zeros is the point
    // can be too small.
    return number[number.find_first_not_of("-0")] == '.';
}

template <class Number>
bool readNumber(std::string_view& text, Number& value) {
    using Limits = std::numeric_limits<Number>;
    skipSpace(text);
    // from_chars takes no leading plus, so it is skipped here. "+-5" keeps its plus and is thereby
    // rejected instead of being read as -5.
    const bool hasPlus = text.starts_with('+') && !text.starts_with("+-");
    const char* const start = text.data() + hasPlus;
    const auto [end, error] = std::from_chars(start, text.data() + text.size(), value);
    if (error == std::errc::invalid_argument) return false;
    if (error == std::errc::result_out_of_range)
        value = isTiny({start, end}) ? Number(0) : *start == '-' ? Limits::lowest() : Limits::max();
    text.remove_prefix(size_t(end - text.data()));
    return true;
}

}  // namespace

bool LineScanner::matchUpToField(std::string_view& form) {
    for (; !form.empty() && form.front() != '%'; form.remove_prefix(1)) {
        if (isSpace(form.front()))
            skipSpace(rest);
        else if (rest.starts_with(form.front()))
            rest.remove_prefix(1);
        else
            return false;
    }
    const size_t letter = form.find_first_of("dfs");
    if (letter == form.npos) return false;
    // An absent width leaves from_chars nothing to parse and the variable untouched, so the last
    // field's width must be cleared first.
    width = 0;
    std::from_chars(form.data() + 1, form.data() + letter, width);
    form.remove_prefix(letter + 1);
    return true;
}

bool LineScanner::read(int32_t& value) {
    return readNumber(rest, value);
}
bool LineScanner::read(float& value) {
    return readNumber(rest, value);
}
bool LineScanner::read(double& value) {
    return readNumber(rest, value);
}

bool LineScanner::read(std::string_view& word) {
    skipSpace(rest);
    if (rest.empty()) return false;
    // The width counts from the first character after the blanks: "%4s" takes "abcd" from "
    // abcdef" and leaves "ef" for the next field.
    const std::string_view room = width > 0 ? rest.substr(0, width) : rest;
    word = {room.begin(), std::find_if(room.begin(), room.end(), isSpace)};
    rest.remove_prefix(word.size());
    return true;
}

std::string_view takeLine(std::string_view& text) {
    const auto end = std::find_if(text.begin(), text.end(), [](char c) { return c == '\r' || c == '\n'; });
    const std::string_view line(text.begin(), end);
    text.remove_prefix(line.size());
    // The last line may lack a break. An empty text gives an empty line too, so a loop has to test
    // the text itself for its end.
    if (!text.empty()) text.remove_prefix(text.starts_with("\r\n") ? 2 : 1);
    return line;
}

std::string_view trimmed(std::string_view text) {
    skipSpace(text);
    while (!text.empty() && isSpace(text.back())) text.remove_suffix(1);
    return text;
}

}  // namespace Zel::H3M
