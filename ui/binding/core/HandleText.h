#pragma once

#include <juce_core/juce_core.h>

#include <cstdint>
#include <optional>

namespace Zel {

// Small parsers for handles. All comparisons are exact.

// Returns what follows the prefix, if the text starts with it.
std::optional<juce::String> afterPrefix(const juce::String& text, juce::StringRef prefix);

// Makes a parser of afterPrefix.
inline auto textAfter(const char* prefix) {
    return [prefix](const juce::String& text) { return afterPrefix(text, prefix); };
}

// Reads the digits at the very end of a text, and a minus sign directly before them. No digits give 0, and a
// number that is too large saturates.
int32_t trailingInteger(const juce::String& text);

// Reads a text that is an integer and nothing else: no plus sign, no leading zeros, no spaces.
std::optional<int32_t> strictInteger(const juce::String& text);

// Splits at every comma, without trimming or quoting. Empty tokens count.
juce::StringArray splitAtCommas(const juce::String& text);

}  // namespace Zel
