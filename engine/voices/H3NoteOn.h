#pragma once

#include <cstdint>

namespace Zel::H3M {

// A note as the voices of an H3DrexSynth get it.
struct H3NoteOn {
    uint8_t key = 0;
    uint8_t velocity = 0;
    uint8_t unisonIndex = 0;  // the voice's place in its unison group
    bool overlaps = false;    // other keys were held before it: "Legato" glides begin there
    int32_t transpose = 0;    // semitones
};

}  // namespace Zel::H3M
