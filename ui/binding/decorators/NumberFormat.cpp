/*
 * Splits a format once into the text before the number, the conversion and the text after it, and
 * then renders each value with a stream between the two texts. The conversion character also
 * steers the parsing: while it is 0, text is added to the front part, and afterwards to the back
 * part.
 */
#include "ui/binding/decorators/NumberFormat.h"

#include <cmath>
#include <locale>
#include <sstream>

namespace Zel {

namespace {

// Takes up to two digits off the front. A third one stays, and so fails as a conversion.
int takeTwoDigits(std::string_view& text) {
    int number = 0;
    for (int count = 0; count < 2 && !text.empty() && text[0] >= '0' && text[0] <= '9'; ++count) {
        number = number * 10 + (text[0] - '0');
        text.remove_prefix(1);
    }
    return number;
}

}  // namespace

NumberFormat::NumberFormat(const juce::String& format) {
    if (parse(format.toRawUTF8())) return;
    // A failed parse may have left partial text and a conversion behind. Both are replaced, and
    // with a conversion of 0 apply() returns the text alone.
    before = format.toStdString();
    conversion = 0;
}

bool NumberFormat::parse(std::string_view format) {
    while (!format.empty()) {
        const char character = format[0];
        // An escape is consumed as a pair but adds one character, so "5%%" shows as "5%".
        const bool isEscape = format.starts_with("%%");
        format.remove_prefix(isEscape ? 2 : 1);
        if (character != '%' || isEscape)
            (conversion ? after : before) += character;
        else if (conversion || !parseConversion(format))
            return false;
    }
    return true;
}

bool NumberFormat::parseConversion(std::string_view& rest) {
    flags = rest.substr(0, rest.find_first_not_of("-+ #0"));
    rest.remove_prefix(flags.size());
    width = takeTwoDigits(rest);
    if (rest.starts_with('.')) {
        rest.remove_prefix(1);
        // A dot without digits means a precision of 0, as in printf, whereas without a dot the
        // default of 6 stays.
        precision = takeTwoDigits(rest);
    }
    if (rest.starts_with('l') || rest.starts_with('L')) rest.remove_prefix(1);
    // An empty rest gives npos and is refused here too, so rest[0] below exists.
    if (rest.find_first_of("efgEFG") != 0) return false;
    isUpperCase = rest[0] < 'a';
    conversion = isUpperCase ? char(rest[0] - 'A' + 'a') : rest[0];
    rest.remove_prefix(1);
    return true;
}

juce::String NumberFormat::apply(double value) const {
    return conversion ? before + formatNumber(value) + after : before;
}

std::string NumberFormat::formatNumber(double value) const {
    std::ostringstream stream;
    stream.imbue(std::locale::classic());
    stream.precision(precision);
    // A stream that is set to neither fixed nor scientific formats like 'g'.
    if (conversion != 'g') stream << (conversion == 'f' ? std::fixed : std::scientific);
    if (hasFlag('#')) stream << std::showpoint;
    // The sign is left out here and added below, so that zeros can go between it and the digits:
    // "%+06.1f" turns 2.5 into "+002.5".
    stream << std::abs(value);
    std::string digits = stream.str();
    if (isUpperCase)  // "1E+05" and "INF"
        for (char& character : digits)
            if (character >= 'a') character = char(character - 'a' + 'A');

    const std::string sign = std::signbit(value) ? "-" : hasFlag('+') ? "+" : hasFlag(' ') ? " " : "";
    const size_t padding = size_t(std::max(0, width - int(sign.size() + digits.size())));
    if (hasFlag('-')) return sign + digits + std::string(padding, ' ');
    // Infinities and NaNs are padded with spaces even under the '0' flag.
    if (hasFlag('0') && std::isfinite(value)) return sign + std::string(padding, '0') + digits;
    return std::string(padding, ' ') + sign + digits;
}

}  // namespace Zel
