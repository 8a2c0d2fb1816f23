#pragma once

#include <cstdint>

namespace Zel::H3M {

enum class EventKind : uint8_t {
    None,
    NoteOn,
    NoteOff,
    PitchBend,
    Controller,
    ChannelPressure,
    PolyPressure
};

// Numbers of MIDI controllers.
namespace Controller {
enum : uint8_t {
    modWheel = 1,
    breath = 2,
    foot = 4,
    portamentoTime = 5,
    volume = 7,
    pan = 10,
    expression = 11,
    sustain = 64,
    portamento = 65,
    sostenuto = 66,
    softPedal = 67,
    allSoundOff = 120,
    resetAllControllers = 121,
    allNotesOff = 123,
};
}  // namespace Controller

// A note or controller event on its way to a part.
struct H3Event {
    uint8_t status = 0;     // high nibble: type, low nibble: MIDI channel
    uint8_t key = 0;        // note; controller number; pressure of a channel; semitones of an upward bend.
                            // In a note-off with bit 7 set the low bits name a voice instead of a key
    uint8_t velocity = 0;   // or controller value, pressure of a key, semitones of a downward bend
    int32_t offset = 0;     // sample position in the current block
    int32_t transpose = 0;  // note on: semitones; some instruments ignore it
    float bend = 0.0f;      // pitch bend: -1 to 1
    float fine = 0.0f;      // note on: 0; pitch bend: semitones that the patch is detuned by
    float gain = 1.0f;      // note on: of the key and velocity zones

    static constexpr H3Event noteOn(int32_t key, int32_t velocity, int32_t offset = 0) {
        return {0x10, uint8_t(key), uint8_t(velocity), offset};
    }
    static constexpr H3Event noteOff(int32_t key, int32_t offset = 0) {
        return {0x20, uint8_t(key), 0, offset};
    }
    static constexpr H3Event pitchBend(float bend, int32_t semitonesUp, int32_t semitonesDown,
                                       int32_t offset = 0) {
        return {0x30, uint8_t(semitonesUp), uint8_t(semitonesDown), offset, 0, bend};
    }
    static constexpr H3Event controller(int32_t number, int32_t value = 0, int32_t offset = 0) {
        return {0x40, uint8_t(number), uint8_t(value), offset};
    }
    static constexpr H3Event channelPressure(int32_t pressure, int32_t offset = 0) {
        return {0x50, uint8_t(pressure), 0, offset};
    }
    static constexpr H3Event polyPressure(int32_t key, int32_t pressure, int32_t offset = 0) {
        return {0x60, uint8_t(key), uint8_t(pressure), offset};
    }

    // The engine's own type codes and the MIDI forms that older senders use mean the same.
    constexpr EventKind kind() const {
        switch (status & 0xF0) {
            case 0x10:
            case 0x90:
                return EventKind::NoteOn;
            case 0x20:
            case 0x80:
                return EventKind::NoteOff;
            case 0x30:
                return EventKind::PitchBend;
            case 0x40:
            case 0xB0:
                return EventKind::Controller;
            case 0x50:
            case 0xD0:
                return EventKind::ChannelPressure;
            case 0x60:
            case 0xA0:
                return EventKind::PolyPressure;
            default:
                return EventKind::None;
        }
    }

    // A note-on without a velocity ends its note.
    constexpr bool startsNote() const { return kind() == EventKind::NoteOn && velocity > 0; }

    // Semitones that a pitch bend moves a note by.
    constexpr float bendSemitones() const { return float(bend > 0.0f ? key : velocity) * bend + fine; }
};

// What a host sends: one MIDI message of up to three bytes, or {0x70, status, data 1, data 2, offset / 128,
// offset % 128} for one at a sample position within the block.
struct MidiRecord {
    uint8_t bytes[6] = {};

    static constexpr MidiRecord at(int32_t offset, uint8_t status, uint8_t data1, uint8_t data2) {
        const int32_t limited = offset < 0 ? 0 : offset > 16383 ? 16383 : offset;
        return {{0x70, status, data1, data2, uint8_t(limited / 128), uint8_t(limited % 128)}};
    }
};

}  // namespace Zel::H3M
