#pragma once

#include <cstdint>
#include <span>

#include "engine/midi/KeyBitmap.h"

namespace Zel::H3M {

// The keys that are down, in the order in which they were pressed. Keys outside 0 to 127 are ignored. Audio.
class HeldNotes {
public:
    virtual ~HeldNotes() = default;

    virtual void noteOn(int32_t key);
    virtual void noteOff(int32_t key);
    virtual void allNotesOff();

    bool isHeld(int32_t key) const { return held.test(key); }
    std::span<const uint8_t> getKeys() const { return {keys, size_t(count)}; }
    int32_t getCount() const { return count; }
    int32_t getChangeCount() const { return changeCount; }  // tells a reader that the list has changed

private:
    int32_t changeCount = 0;
    int32_t count = 0;
    uint8_t keys[128] = {};
    KeyBitmap held;
};

// Held keys of which some are down only because the sustain pedal is.
class HeldNotes_withSustain final : public HeldNotes {
public:
    void noteOn(int32_t key) override;  // a key that is pressed again is no longer sustained

    bool isSustained(int32_t key) const { return isHeld(key) && sustained.test(key); }
    void setSustained(int32_t key, bool on) { sustained.set(key, on && isHeld(key)); }
    void releaseSustained();  // the pedal goes up

private:
    KeyBitmap sustained;
};

}  // namespace Zel::H3M
