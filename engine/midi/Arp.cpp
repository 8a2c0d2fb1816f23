/*
 * Turns the held keys into a sequence of single notes, sent to the owner with their offsets in the
 * block. Key calls edit heldNotes and the first key starts the pattern. After them, process walks
 * through the note-offs and steps that fall due in the block, and each note-off moves the place on
 * to the next note. Times are counted in samples on one clock, and a step's start plus phaseLength
 * gives the next event. At most one note sounds at a time, and soundingNote remembers it until its
 * note-off.
 */
#include "engine/midi/Arp.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "engine/core/Noise.h"
#include "engine/midi/BeatGrid.h"

namespace Zel::H3M::Midi {

namespace {

constexpr size_t mostKeys = 64;

// Each digit is the length of a note in steps; 0 is a rest of one step.
constexpr std::string_view rhythmPatterns[] = {"1111", "112",  "0101", "211", "1101",
                                               "201",  "1110", "0011", "102", "1100"};

}  // namespace

Arp::Arp(MidiProcessorHandler& owner) : owner(owner) {
    // addNote stops at this size, so adding a key doesn't allocate on the audio thread.
    heldNotes.reserve(mostKeys);
}

// Keys

template <class Predicate>
void Arp::eraseNotes(Predicate isGone) {
    std::erase_if(heldNotes, isGone);
    // The note-off waits for process, which sends it at the offset of the last event. A key
    // pressed and let go within one block thus doesn't end before it began.
    if (heldNotes.empty() && soundingNote >= 0) pendingRelease = true;
}

void Arp::addNote(int32_t note, int32_t velocity, int32_t offset) {
    if (heldNotes.size() == mostKeys) return;
    // A key pressed again moves to the end of the list, with a new time and no longer marked as
    // released.
    eraseNotes([note](const ArpNote& held) { return held.note == note; });
    // Ends the last note of the former chord before start can send a new one, which would
    // overwrite soundingNote and leave the old note hanging.
    if (heldNotes.empty()) releaseNow(offset);
    heldNotes.push_back({note, uint8_t(velocity), false, clock});
    if (heldNotes.size() == 1) start(offset);
}

void Arp::removeNote(int32_t note) {
    const auto held = std::ranges::find(heldNotes, note, &ArpNote::note);
    if (held == heldNotes.end()) return;
    if (hold && holdWindow == 0)
        held->released = true;
    else
        eraseNotes([note](const ArpNote& other) { return other.note == note; });
}

void Arp::replaceHeldChord(int32_t window) {
    if (!hold) return;
    // Keys that are still down stay whatever their age. With a window of 1000, a released key goes
    // once it was pressed more than 1000 samples ago.
    eraseNotes([&](const ArpNote& held) { return held.released && clock - held.timeStamp > window; });
    holdWindow = 2 * window;
}

void Arp::setHold(bool on) {
    hold = on;
    if (!hold) eraseNotes([](const ArpNote& held) { return held.released; });
}

void Arp::setEnabled(bool on) {
    // Only the change from off to on starts the pattern. When switched off, the sounding note is
    // left to process.
    if (std::exchange(enabled, on) || !on) return;
    releaseNow(0);
    start(0);
}

void Arp::reset() {
    heldNotes.clear();
    place = {};
    savedPlace.reset();
    soundingNote = -1;
    pendingRelease = false;
    lastEventOffset = randomCount = 0;
    holdWindow = clock = stepStart = stepCount = 0;
}

// The clock

void Arp::start(int32_t offset) {
    savedPlace.reset();
    stepCount = randomCount = 0;
    // The downward modes begin at the highest key in the top octave. Without keys the index is -1,
    // which keepPositionInList later turns into 0.
    if (mode == Down || mode == DownUp || mode == DownUpRepeat)
        place = {highestIndex(), octaves - 1, false};
    else
        place = {mode == AsPlayed ? 0 : mode == Random ? randomIndex() : lowestIndex()};
    if (!enabled || heldNotes.empty()) return;

    const H3ProcessContext& context = owner.getProcessContext();
    if (!alignToBeat || !context.playing) return stepNow(offset);
    int64_t wait = samplesToBeat(context);
    // The block began on a beat but the key came after it, so the next beat is a whole one away.
    if (wait == 0 && offset > 0) wait = wholePart(context.samplesPerBeat);
    // Dates the step back so that it runs out after `wait` samples. With a wait of 500 and a
    // length of 2000 it began 1500 samples ago.
    stepStart = clock + wait - phaseLength();
}

// The length of the running step or, while its note sounds, of that note.
int64_t Arp::phaseLength() const {
    // stepNow has already counted the running step, so the first one sees 1 and is the long one. A
    // stepLength of 2000 with a swing of 0.25 gives 2500 and 1500, and the pair still lasts 4000.
    const float swung = stepCount % 2 == 1 ? 1.0f + swing : 1.0f - swing;
    const float length = float(stepLength) * swung * float(std::max(stepFactor, 1));
    // One step is measured twice: up to its note-off while the note sounds, then up to its end.
    // The minimum of 1 keeps the loop in process moving forward.
    return soundingNote >= 0 ? int64_t(length * gate) : std::max<int64_t>(int64_t(length), 1);
}

void Arp::stepNow(int32_t offset) {
    // Keys may have been let go since the place was chosen. The list itself must not be empty
    // here.
    keepPositionInList();
    const std::string_view rhythm = rhythmPatterns[rhythmPattern];
    stepFactor = rhythm[size_t(stepCount++) % rhythm.size()] - '0';
    stepStart = clock + offset;
    // A rest sends nothing and leaves the place alone, so the note that was due comes after it.
    if (stepFactor == 0) return;
    const ArpNote& held = heldNotes[size_t(place.position)];
    // Key 60 in octave 1 sounds as 72. Keeping the sent number lets the note-off match even when
    // the key has left the list.
    soundingNote = held.note + 12 * place.octave;
    lastEventOffset = offset;
    owner.noteOn(soundingNote, held.velocity, offset);
}

void Arp::releaseNow(int32_t offset) {
    if (soundingNote < 0) return;
    pendingRelease = false;
    lastEventOffset = offset;
    owner.noteOff(std::exchange(soundingNote, -1), offset);
}

void Arp::process(int32_t frames) {
    if (!enabled) return releaseNow(0);
    holdWindow -= std::min<int64_t>(frames, holdWindow);
    if (pendingRelease) releaseNow(lastEventOffset);
    lastEventOffset = 0;
    for (int64_t due; (due = samplesToNextEvent()) < frames;) {
        // An event can be overdue, for instance after the steps were made shorter, and then falls
        // on the block's first sample.
        const auto offset = int32_t(std::max<int64_t>(due, 0));
        if (soundingNote >= 0) {
            releaseNow(offset);
            // Moving on needs a key to start from, as advance reads the list.
            if (!heldNotes.empty()) moveOn();
        } else if (heldNotes.empty()) {
            break;
        } else {
            stepNow(offset);
        }
    }
    clock += frames;
}

// The order of the notes

void Arp::moveOn() {
    if (interleave == 1) {
        advance();
    } else if (resetInterleaveAtCycleEnd && isAtCycleEnd()) {
        savedPlace.reset();
        advance();
    } else if (!savedPlace) {
        // With an interleave of 2 and keys A B C D, A saves B and plays C. The next call returns
        // to B, which saves C and plays D.
        advance();
        savedPlace = place;
        for (int32_t i = 1; i < interleave; ++i) advance();
    } else {
        place = *std::exchange(savedPlace, std::nullopt);
    }
}

bool Arp::isAtCycleEnd() const {
    const bool isAtTop = place.position == highestIndex() && place.octave == octaves - 1;
    const bool isAtBottom = place.position == lowestIndex() && place.octave == 0;
    switch (mode) {
        case AsPlayed:
            return place.position >= count() - 1;
        case Up:
            return isAtTop;
        case Down:
            return isAtBottom;
        case UpDown:
        case UpDownRepeat:
            // These modes start at the bottom going up, so the cycle is over when they are back
            // there on the way down.
            return isAtBottom && !place.ascending;
        case DownUp:
        case DownUpRepeat:
            return isAtTop && place.ascending;
        default:
            return randomCount >= count() - 1;
    }
}

void Arp::advance() {
    keepPositionInList();
    const int32_t note = heldNotes[size_t(place.position)].note;
    switch (mode) {
        case AsPlayed:
            // The position is now one past the end, and keepPositionInList below makes it 0.
            if (++place.position == count()) raiseOctave();
            break;
        case Up:
            // Goes by pitch, because the list is in the order of pressing.
            place.position = nearestIndex(note, 1);
            if (place.position >= 0) break;
            place.position = lowestIndex();
            raiseOctave();
            break;
        case Down:
            place.position = nearestIndex(note, -1);
            if (place.position >= 0) break;
            place.position = highestIndex();
            place.octave = place.octave > 0 ? place.octave - 1 : octaves - 1;
            break;
        case Random:
            place.position = randomIndex();
            // Random has no last key, so the octave changes after as many steps as there are keys.
            if (++randomCount < count()) break;
            randomCount = 0;
            raiseOctave();
            break;
        default:
            advanceUpAndDown(note, mode == UpDownRepeat || mode == DownUpRepeat);
    }
    keepPositionInList();
}

void Arp::advanceUpAndDown(int32_t note, bool repeatsTurningNotes) {
    if (place.position == (place.ascending ? highestIndex() : lowestIndex())) {
        place.octave += place.ascending ? 1 : -1;
        // Past the last octave the direction turns. C E G in one octave runs C E G E C, or C E G G
        // E C C with the turning notes repeated, which return early with the position unchanged.
        if (place.ascending ? place.octave >= octaves : place.octave < 0) {
            // A single key has no neighbour to turn to but itself in the next octave.
            const int32_t skipped = !repeatsTurningNotes && count() == 1 && octaves > 1 ? 1 : 0;
            // One key over three octaves runs 0 1 2 1 0, where without the skip it would play 2
            // and 0 twice.
            place.octave = place.ascending ? octaves - 1 - skipped : skipped;
            place.ascending = !place.ascending;
            if (repeatsTurningNotes) return;
        }
    }
    place.position = nearestIndex(note, place.ascending ? 1 : -1);
    // Nothing lies further in this direction, so the next octave is entered from its other end.
    if (place.position < 0) place.position = place.ascending ? lowestIndex() : highestIndex();
}

void Arp::keepPositionInList() {
    if (place.position < 0 || place.position >= count()) place.position = 0;
}

// May return count(), which stands for the first key.
int32_t Arp::randomIndex() const {
    // Rounding gives the first key only half a share at 0, and the other half comes from count().
    // With four keys each gets a quarter.
    return int32_t(whiteNoiseUnipolar() * float(count()) + 0.5f);
}

// The nearest key above the note for direction 1, below it for -1.
int32_t Arp::nearestIndex(int32_t note, int32_t direction) const {
    int32_t nearest = -1, shortest = INT32_MAX;
    for (int32_t index = 0; index < count(); ++index) {
        const int32_t distance = (heldNotes[size_t(index)].note - note) * direction;
        // Skips the note itself and keys on the wrong side. From 60 upwards, the keys 60 67 64
        // have distances 0, 7 and 4, so index 2 wins.
        if (distance <= 0 || distance >= shortest) continue;
        nearest = index;
        shortest = distance;
    }
    return nearest;
}

}  // namespace Zel::H3M::Midi
