#pragma once

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

namespace Zel::H3M {

// A short text stored inline, so that making one never allocates. What doesn't fit is truncated.
class ShortText {
public:
    ShortText() = default;
    ShortText(std::string_view text) { append(text); }
    ShortText(const char* text) : ShortText(std::string_view(text)) {}

    ShortText& append(std::string_view text) {
        const size_t added = std::min(text.size(), sizeof(bytes) - 1 - length);
        if (added > 0) std::memcpy(bytes + length, text.data(), added);  // an empty view may have no data
        length += uint8_t(added);
        bytes[length] = 0;
        return *this;
    }
    void removePrefix(size_t count) {
        std::memmove(bytes, bytes + count, length - count + 1);
        length -= uint8_t(count);
    }

    const char* c_str() const { return bytes; }
    std::string_view view() const { return {bytes, length}; }
    std::string string() const { return {bytes, length}; }
    bool empty() const { return length == 0; }
    operator std::string_view() const { return view(); }
    friend bool operator==(const ShortText& a, std::string_view b) { return a.view() == b; }

private:
    uint8_t length = 0;
    char bytes[127] = {};
};

}  // namespace Zel::H3M
