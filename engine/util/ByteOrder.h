/*
 * Reverses byte order in place, over a whole run or within each 16-bit or 32-bit value; a second
 * call restores the data.
 */
#pragma once

#include <algorithm>
#include <cstdint>

namespace Zel::H3M {

// All work in place.
inline void reverseBytes(void* bytes, int64_t count) {
    auto* const first = static_cast<uint8_t*>(bytes);
    std::reverse(first, first + count);
}

inline void swapBytes16(uint16_t* values, int64_t count) {
    for (int64_t i = 0; i < count; ++i) values[i] = uint16_t(values[i] << 8 | values[i] >> 8);
}

inline void swapBytes32(uint32_t* values, int64_t count) {
    for (int64_t i = 0; i < count; ++i) {
        // Swaps neighbouring bytes, then the halves: 0x11223344 becomes 0x22114433, then
        // 0x44332211.
        const uint32_t pairs = (values[i] & 0x00FF00FFu) << 8 | (values[i] >> 8 & 0x00FF00FFu);
        values[i] = pairs << 16 | pairs >> 16;
    }
}

}  // namespace Zel::H3M
