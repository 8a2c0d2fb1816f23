#pragma once

#include <cstdint>

#include "engine/core/H3Event.h"

namespace Zel::H3M {

// The held notes of a monophonic instrument: which of them sounds when they overlap, and which takes over
// when that one is released. Holds 16; one more drops the oldest. Audio.
class NoteStack {
public:
    enum Mode : int32_t { Last, First, Lowest, Highest };  // the note that sounds

    // Adds a pressed note. Returns whether it is the one that sounds now.
    bool push(const H3Event& event);
    // Returns the note that sounds now, or null when none is held. Valid until the next change.
    const H3Event* removeAndGetCurrent(uint8_t key);
    const H3Event* getCurrent() const;

    void clear() { count = 0; }
    int32_t size() const { return count; }
    void setMode(int32_t newMode) { mode = newMode; }

private:
    static constexpr int32_t capacity = 16;

    void remove(uint8_t key);

    int32_t mode = Last;
    int32_t count = 0;
    H3Event notes[capacity];  // oldest first
};

}  // namespace Zel::H3M
