#pragma once

#include <cstdint>

namespace Zel::H3M {

// What the queues of an H3DrexSynth keep of the engine's events.

// A note-on or, with velocity 0, a note-off.
struct H3NoteOn {
    static constexpr int32_t generated = -1;  // the serial of a note that no key played

    uint8_t key = 0;
    uint8_t velocity = 0;
    uint8_t unisonIndex = 0;          // the voice's place in its unison group
    int32_t transpose = 0;            // semitones
    int32_t eventSerial = generated;  // counts the note events in the order of their arrival
};

struct H3MIDICC {
    uint8_t controller = 0;
    uint8_t value = 0;

    bool operator==(const H3MIDICC&) const = default;
};

struct H3KeyPressure {
    uint8_t key = 0;
    uint8_t pressure = 0;
};

struct H3Aftertouch {
    uint8_t pressure = 0;
};

struct H3Pitch {
    float bend = 0.0f;       // the wheel, -1 to 1
    float semitones = 0.0f;  // the wheel within the patch's bend ranges
    float fine = 0.0f;       // semitones that the patch is detuned by
};

}  // namespace Zel::H3M
