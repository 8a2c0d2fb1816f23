#pragma once

#include <cmath>

#include "engine/core/H3Event.h"

// What the voices of H3Synth and ModernAnalogV2 have in common.
namespace Zel::H3M::VoiceLaws {

inline constexpr int32_t controlPeriod = 32;     // samples
inline constexpr float semitone = 0.057762265f;  // ln 2 / 12: pitches are natural logarithms
inline constexpr float twiceMiddleCHz = 523.25116f;

struct PannedGain {
    float left = 0.0f;
    float right = 0.0f;

    float sum() const { return left + right; }
};

// position: 0 to 1. Each side gets half of the gain in the centre, and one side 0.7071 of it at the ends.
inline PannedGain panned(float gain, float position) {
    gain *= 1.0f - std::abs(position - 0.5f) * 0.585786f;
    return {gain - gain * position, gain * position};
}

// The kind of an event, with MIDI's note-on read as MIDI means it.
constexpr EventKind kindOf(const H3Event& event) {
    if ((event.status & 0xF0) != 0x90) return event.kind();
    return event.velocity > 0 ? EventKind::NoteOn : EventKind::NoteOff;
}

// A note-on in the engine's form; MIDI's form carries no transposition or gain.
constexpr H3Event asEngineNoteOn(const H3Event& event) {
    return (event.status & 0xF0) == 0x90 ? H3Event::noteOn(event.key, event.velocity) : event;
}

// A note-off that cuts its note short.
constexpr bool isHardNoteOff(const H3Event& event) {
    return (event.status & 0xF0) == 0x80 && event.velocity == 0x80;
}

}  // namespace Zel::H3M::VoiceLaws
