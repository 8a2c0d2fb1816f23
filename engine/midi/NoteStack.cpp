/*
 * Stores each key at most once, by age, and works out the sounding note at each query, so a change
 * of mode applies at once.
 */
#include "engine/midi/NoteStack.h"

#include <algorithm>

namespace Zel::H3M {

namespace {
bool lowerKey(const H3Event& a, const H3Event& b) {
    return a.key < b.key;
}
}  // namespace

bool NoteStack::push(const H3Event& event) {
    // A key pressed again becomes the newest.
    remove(event.key);
    // The oldest note is at index 0, and removing it makes room for the write below.
    if (count == capacity) remove(notes[0].key);
    notes[count++] = event;
    return getCurrent()->key == event.key;
}

const H3Event* NoteStack::removeAndGetCurrent(uint8_t key) {
    remove(key);
    return getCurrent();
}

const H3Event* NoteStack::getCurrent() const {
    if (count == 0) return nullptr;
    switch (mode) {
        case First:
            return notes;
        case Lowest:
            return std::min_element(notes, notes + count, lowerKey);
        case Highest:
            return std::max_element(notes, notes + count, lowerKey);
        default:
            return notes + count - 1;
    }
}

void NoteStack::remove(uint8_t key) {
    count = int32_t(
        std::remove_if(notes, notes + count, [key](const H3Event& note) { return note.key == key; }) - notes);
}

}  // namespace Zel::H3M
