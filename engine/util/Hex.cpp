/*
 * Converts bytes to hexadecimal text and back, the high four bits first.
 */
#include "engine/util/Hex.h"

namespace Zel::H3M {

std::string hexEncode(std::span<const uint8_t> bytes) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const uint8_t byte : bytes) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

std::vector<uint8_t> hexDecode(std::string_view text) {
    const auto digit = [](char character) {
        if (character >= '0' && character <= '9') return character - '0';
        // Setting bit 0x20 turns upper case into lower case, so 'F' and 'f' both give 5 and thus
        // 15.
        const int letter = (character | 0x20) - 'a';
        return letter >= 0 && letter < 6 ? letter + 10 : -1;
    };
    std::vector<uint8_t> bytes;
    bytes.reserve(text.size() / 2);
    for (size_t i = 0; i + 1 < text.size(); i += 2) {
        const int high = digit(text[i]), low = digit(text[i + 1]);
        // One bad digit discards the bytes decoded so far, so a caller never gets part of a
        // result.
        if (high < 0 || low < 0) return {};
        bytes.push_back(uint8_t(high * 16 + low));
    }
    return bytes;
}

}  // namespace Zel::H3M
