#pragma once

#include <cstdint>

#include "engine/voices/H3NoteOn.h"

namespace Zel::H3M {

// A voice of an H3DrexSynth. The public functions keep its state and call the protected ones, in which an
// instrument makes the sound follow. Audio thread.
class H3DrexSynthVoiceBase {
public:
    virtual ~H3DrexSynthVoiceBase() = default;

    void start(const H3NoteOn& newNote, int64_t newSerial, bool pedalDown);
    void restart(const H3NoteOn& newNote, int64_t newSerial);
    void continueLegato(const H3NoteOn& newNote, int64_t newSerial);
    void returnTo(const H3NoteOn& heldNote);
    void keyUp();
    virtual void setSustain(bool down);
    void fadeOut();  // to make room for another note
    void stop();     // at once

    // Adds to both buffers, at most H3DrexSynth::longestSlice frames times the instrument's oversampling.
    // Returns false when the voice has become silent.
    virtual bool render(float* left, float* right, int32_t frames) = 0;
    virtual float getLevel() const = 0;  // the quietest voice is stolen first, but not in its attack
    virtual bool isAttacking() const { return false; }
    virtual bool isStealable() const { return !finished && !cut; }

    bool gate = false;       // its key is held
    bool cut = false;        // it was asked to end early
    bool sustained = false;  // the pedal is down
    bool finished = false;   // it is silent and will be freed
    int32_t openStarts = 0;  // reported to the observer as started and not yet as ended
    int64_t serial = 0;      // of its last start: orders voices by age
    float lastLeft = 0.0f;   // the last output, which render keeps for declicking
    float lastRight = 0.0f;
    H3NoteOn note;  // during the three changes of note below, still the old one

protected:
    virtual void noteOn(const H3NoteOn& newNote) = 0;         // on a free voice
    virtual void retrigger(const H3NoteOn& newNote) = 0;      // the same key again
    virtual void legatoNoteOn(const H3NoteOn& newNote) = 0;   // mono: another key while one is held
    virtual void returnToNote(const H3NoteOn& heldNote) = 0;  // mono: back to a key that is still held
    virtual void noteOff() = 0;                               // once for each note
    virtual void fastRelease() = 0;
    virtual void onCut() {}

private:
    void hold(const H3NoteOn& newNote);
    void releaseIfKeyAndPedalUp();

    bool released = false;
};

}  // namespace Zel::H3M
