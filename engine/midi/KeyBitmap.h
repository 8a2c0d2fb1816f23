#pragma once

#include <bitset>
#include <cstdint>

namespace Zel::H3M {

// One bit for each MIDI key. Other keys are never set.
class KeyBitmap {
public:
    void set(int32_t key, bool on = true) {
        if (isKey(key)) bits.set(size_t(key), on);
    }
    bool test(int32_t key) const { return isKey(key) && bits[size_t(key)]; }
    void clear() { bits.reset(); }

private:
    static constexpr bool isKey(int32_t key) { return key >= 0 && key < 128; }

    std::bitset<128> bits;
};

}  // namespace Zel::H3M
