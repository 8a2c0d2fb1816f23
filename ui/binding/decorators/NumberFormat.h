#pragma once

#include <juce_core/juce_core.h>

#include <string>

namespace Zel {

// A printf format from a page file, which must never reach printf itself. It may hold text, "%%", and one
// conversion of e, f or g in either case, with flags, and a width and a precision up to 99. Any other format
// is shown as it stands. Numbers look the same in every locale.
class NumberFormat {
public:
    explicit NumberFormat(const juce::String& format);

    juce::String apply(double value) const;

private:
    bool parse(std::string_view format);
    bool parseConversion(std::string_view& rest);
    bool hasFlag(char flag) const { return flags.find(flag) != std::string::npos; }
    std::string formatNumber(double value) const;

    std::string before, after;  // UTF-8
    std::string flags;
    int width = 0;
    int precision = 6;
    char conversion = 0;  // in lower case; 0 for a format without a number
    bool isUpperCase = false;
};

}  // namespace Zel
