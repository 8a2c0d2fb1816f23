/*
 * Keeps the order of the keys in an array and their presence in a bitmap. Both change together, so
 * no key is listed twice and 128 places are enough.
 */
#include "engine/midi/HeldNotes.h"

#include <algorithm>

namespace Zel::H3M {

void HeldNotes::noteOn(int32_t key) {
    if (key < 0 || key > 127 || isHeld(key)) return;
    held.set(key);
    keys[count++] = uint8_t(key);
    ++changeCount;
}

void HeldNotes::noteOff(int32_t key) {
    if (!isHeld(key)) return;
    held.set(key, false);
    count = int32_t(std::remove(keys, keys + count, uint8_t(key)) - keys);
    ++changeCount;
}

void HeldNotes::allNotesOff() {
    held.clear();
    count = 0;
    ++changeCount;
}

void HeldNotes_withSustain::noteOn(int32_t key) {
    HeldNotes::noteOn(key);
    // noteOff leaves this mark behind, so a new press must clear it.
    sustained.set(key, false);
}

void HeldNotes_withSustain::releaseSustained() {
    for (int32_t key = 0; key < 128; ++key)
        if (isSustained(key)) noteOff(key);
}

}  // namespace Zel::H3M
