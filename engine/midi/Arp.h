#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "engine/midi/MidiProcessorHandler.h"

namespace Zel::H3M::Midi {

struct ArpNote {
    int32_t note = 0;
    uint8_t velocity = 0;
    bool released = false;  // its key is up, and hold keeps it
    int64_t timeStamp = 0;  // the arpeggiator's clock when the key was pressed
};

// The arpeggiator inside an instrument. It keeps the held keys whether it is on or not, and turns them into
// notes of whole-sample steps, once per block. Audio thread.
class Arp {
public:
    enum Mode : int32_t { AsPlayed, Up, Down, UpDown, UpDownRepeat, DownUp, DownUpRepeat, Random };

    explicit Arp(MidiProcessorHandler& owner);

    // Keys of the coming block. A 65th is ignored.
    void addNote(int32_t note, int32_t velocity, int32_t offset);
    void removeNote(int32_t note);
    // Before addNote, with hold on: the key replaces the released ones, except for those that were pressed
    // within `window` samples. Keys that are let go within twice that time aren't held.
    void replaceHeldChord(int32_t window);
    std::span<const ArpNote> getHeldNotes() const { return heldNotes; }  // in the order of their pressing

    void setEnabled(bool on);
    bool isEnabled() const { return enabled; }
    void setHold(bool on);

    // After the block's keys, before it is rendered. Switched off, it only ends its last note.
    void process(int32_t frames);
    void reset();  // forgets keys and position, and sends no note-off

    int32_t mode = AsPlayed;
    int32_t octaves = 1;
    int32_t stepLength = 2000;  // samples
    float gate = 0.5f;          // share of a step
    float swing = 0.0f;         // 0 to 0.5: lengthens the first of two steps and shortens the second
    int32_t rhythmPattern = 0;  // 0 to 9
    int32_t interleave = 1;     // 2 turns A B C D into A C B D; 3 into A D B E
    bool resetInterleaveAtCycleEnd = false;
    bool alignToBeat = true;  // while the transport plays, the first step waits for a beat

private:
    struct Place {
        int32_t position = 0;  // in heldNotes
        int32_t octave = 0;
        bool ascending = true;
    };

    template <class Predicate>
    void eraseNotes(Predicate isGone);
    void start(int32_t offset);
    void stepNow(int32_t offset);
    void releaseNow(int32_t offset);
    int64_t phaseLength() const;
    int64_t samplesToNextEvent() const { return phaseLength() + stepStart - clock; }

    void moveOn();
    bool isAtCycleEnd() const;
    void advance();
    void advanceUpAndDown(int32_t note, bool repeatsTurningNotes);
    void raiseOctave() { place.octave = place.octave + 1 < octaves ? place.octave + 1 : 0; }
    void keepPositionInList();

    int32_t count() const { return int32_t(heldNotes.size()); }
    int32_t randomIndex() const;
    // Indices into heldNotes; -1 when there is no such key.
    int32_t nearestIndex(int32_t note, int32_t direction) const;
    int32_t lowestIndex() const { return nearestIndex(-1, 1); }
    int32_t highestIndex() const { return nearestIndex(256, -1); }

    MidiProcessorHandler& owner;
    std::vector<ArpNote> heldNotes;  // never grows beyond what was reserved
    bool enabled = false;
    bool hold = false;
    int64_t holdWindow = 0;  // samples during which a released key isn't held

    Place place;
    std::optional<Place> savedPlace;  // where the interleaved order returns to
    int32_t randomCount = 0;          // steps in this octave

    int32_t soundingNote = -1;  // as it was sent
    bool pendingRelease = false;
    int32_t lastEventOffset = 0;
    int64_t clock = 0;  // samples up to the start of the block
    int64_t stepStart = 0;
    int64_t stepCount = 0;
    int32_t stepFactor = 1;  // the rhythm's length of this step; 0 is a rest
};

}  // namespace Zel::H3M::Midi
