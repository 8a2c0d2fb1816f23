#include "ui/binding/core/HandleText.h"

#include <algorithm>
#include <charconv>
#include <string_view>

namespace Zel {

std::optional<juce::String> afterPrefix(const juce::String& text, juce::StringRef prefix) {
    if (!text.startsWith(prefix)) return std::nullopt;
    return text.substring(prefix.length());
}

int32_t trailingInteger(const juce::String& text) {
    const std::string_view bytes = text.toRawUTF8();
    const size_t firstDigit = bytes.find_last_not_of("0123456789") + 1;  // 0 when there are only digits
    int64_t number = 0;
    for (const char digit : bytes.substr(firstDigit))
        number = std::min<int64_t>(number * 10 + (digit - '0'), INT32_MAX);
    return int32_t(firstDigit > 0 && bytes[firstDigit - 1] == '-' ? -number : number);
}

std::optional<int32_t> strictInteger(const juce::String& text) {
    const std::string_view bytes = text.toRawUTF8();
    int32_t number = 0;
    std::from_chars(bytes.data(), bytes.data() + bytes.size(), number);
    if (juce::String(juce::int64(number)) != text) return std::nullopt;
    return number;
}

juce::StringArray splitAtCommas(const juce::String& text) {
    return juce::StringArray::fromTokens(text, ",", "");
}

}  // namespace Zel
