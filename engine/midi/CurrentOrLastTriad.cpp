/*
 * Each key change runs the whole analysis again. The held keys are folded into a set of pitch
 * classes, a crowded set is thinned to three notes, and the result is shifted so that its lowest
 * note is bit 0 and looked up in a table. What is found replaces the stored chord only if
 * isNewChord agrees, so the name outlives released keys and passing notes. The recency values fall
 * with each analysis, not with time.
 */
#include "engine/midi/CurrentOrLastTriad.h"

#include <bit>
#include <cstdlib>

namespace Zel::H3M {

namespace {

// Three names for each root, counted from A. Gb is root 9, so "Gb-min" stands at 9 * 3 + 1 = 28.
constexpr const char* chordNames[36] = {
    "A-Maj",  "A-min",  "A-sus4",  "Bb-Maj", "Bb-min", "Bb-sus4", "B-Maj",  "B-min",  "B-sus4",
    "C-Maj",  "C-min",  "C-sus4",  "Db-Maj", "Db-min", "Db-sus4", "D-Maj",  "D-min",  "D-sus4",
    "Eb-Maj", "Eb-min", "Eb-sus4", "E-Maj",  "E-min",  "E-sus4",  "F-Maj",  "F-min",  "F-sus4",
    "Gb-Maj", "Gb-min", "Gb-sus4", "G-Maj",  "G-min",  "G-sus4",  "Ab-Maj", "Ab-min", "Ab-sus4",
};

constexpr uint32_t notes(std::initializer_list<int> intervals) {
    uint32_t set = 0;
    for (int interval : intervals) set |= 1u << interval;
    return set;
}

// Sets are compared whole, so each inversion needs its own row. The lowest pitch class is the
// first one counted from A, not the lowest key that is down.
struct Pattern {
    uint32_t intervals;  // above the lowest pitch class
    int32_t root;        // the same
    ChordType type;
};
using enum ChordType;
constexpr Pattern patterns[] = {
    {notes({0}), 0, SingleNote},
    {notes({0, 7}), 0, Fifth},
    {notes({0, 5}), 5, Fifth},
    {notes({0, 4}), 0, MajorThird},
    {notes({0, 8}), 8, MajorThird},
    {notes({0, 3}), 0, MinorThird},
    {notes({0, 9}), 9, MinorThird},
    {notes({0, 4, 7}), 0, Major},
    {notes({0, 3, 8}), 8, Major},
    {notes({0, 5, 9}), 5, Major},
    {notes({0, 3, 7}), 0, Minor},
    {notes({0, 4, 9}), 9, Minor},
    {notes({0, 5, 8}), 5, Minor},
    {notes({0, 5, 7}), 0, Sus4},
    {notes({0, 2, 7}), 7, Sus4},
    {notes({0, 5, 10}), 5, Sus4},
    {notes({0, 3, 7, 10}), 0, Minor7},
    {notes({0, 3, 5, 8}), 5, Minor7},
    {notes({0, 2, 5, 9}), 2, Minor7},
    {notes({0, 4, 7, 9}), 9, Minor7},
    {notes({0, 4, 7, 10}), 0, Dominant7},
    {notes({0, 3, 6, 8}), 8, Dominant7},
    {notes({0, 3, 5, 9}), 5, Dominant7},
    {notes({0, 2, 6, 9}), 2, Dominant7},
    {notes({0, 4, 7, 11}), 0, Major7},
    {notes({0, 3, 7, 8}), 8, Major7},
    {notes({0, 4, 5, 9}), 5, Major7},
    {notes({0, 1, 5, 8}), 1, Major7},
};

// Chords of one family are the same harmony, voiced more or less fully.
constexpr int32_t ChordFamily[] = {0, 0, 0, 1, 2, 1, 2, 3, 4, 5, 6};

// The table is indexed by the enum's value, so its entries must keep the order of ChordType.
constexpr int32_t family(ChordType type) {
    return ChordFamily[int32_t(type)];
}

// How dissonant two notes are, by their distance in semitones.
constexpr float dissonance[] = {0.0f, 5.0f, 4.0f, 1.5f, 1.5f, 0.1f, 8.0f};

}  // namespace

// The list has to change first, since analyse reads it. A key that is already down changes nothing
// there, but still lets the recency values fall.
void CurrentOrLastTriad::noteOn(int32_t key) {
    HeldNotes::noteOn(key);
    analyse();
}

void CurrentOrLastTriad::noteOff(int32_t key) {
    HeldNotes::noteOff(key);
    analyse();
}

// An empty set is never a new chord, so chord and name stay.
void CurrentOrLastTriad::allNotesOff() {
    HeldNotes::allNotesOff();
    analyse();
}

const char* CurrentOrLastTriad::getChordName() const {
    return chordNames[nameIndex];
}

void CurrentOrLastTriad::analyse() {
    PitchClasses present = 0;
    std::array<float, 12> weights = {};
    for (const uint8_t key : getKeys()) {
        // Adding 3 makes A zero: key 69 gives 72 % 12 = 0, and key 60, a C, gives 3.
        const int pitchClass = (key + 3) % 12;
        present |= 1u << pitchClass;
        // A note that is doubled in octaves weighs more when dissonance is scored.
        weights[pitchClass] += 1.0f;
    }
    // With so many different notes the chord is forgotten, but nameIndex stays, so the last name
    // is still shown.
    if (std::popcount(present) >= 7) {
        chord = {};
        return;
    }
    // Four notes are left whole, because they may be a seventh chord.
    if (std::popcount(present) >= 5) present = keepConsonantThree(present, weights);
    const Chord found = recognise(present);
    // Must come before the name is chosen, since thirdIsMinor reads it. Notes dropped above count
    // as not played.
    for (int i = 0; i < 12; ++i) recency[i] = present >> i & 1 ? 1.0f : recency[i] * 0.99f;

    if (isNewChord(found, present)) {
        chord = found;
        nameIndex = chordNameIndex();
        chordNotes = present;
    } else if (std::popcount(present) > 2 && found.root == chord.root) {
        // Takes in added notes without a new name. After C-E and then C-E-G, lifting C leaves E-G.
        // Had G not been stored here, it would count as new and the name would turn to E-min.
        const bool sameHarmony = found.type > SingleNote && family(found.type) == family(chord.type);
        if (found == chord || sameHarmony) chordNotes = present;
    }
}

// Drops the notes that are most dissonant with the others.
CurrentOrLastTriad::PitchClasses CurrentOrLastTriad::keepConsonantThree(
    PitchClasses present, const std::array<float, 12>& weights) {
    // Scored once, with all notes present, and not again as notes drop out. C-D-E-G-B gives C 10.6
    // and D 9.6 as the highest, so E-G-B remains, an E-min.
    std::array<float, 12> scores = {};
    for (int p = 0; p < 12; ++p) {
        for (int q = 0; q < 12; ++q) {
            const int distance = std::abs(p - q);
            // Distances go the shorter way round the octave: 11 semitones count as 1.
            scores[p] += weights[q] * dissonance[distance > 6 ? 12 - distance : distance];
        }
    }
    while (std::popcount(present) > 3) {
        int worst = std::countr_zero(present);
        for (int p = worst + 1; p < 12; ++p)
            if (present >> p & 1 && scores[p] > scores[worst]) worst = p;
        present &= ~(1u << worst);
    }
    return present;
}

CurrentOrLastTriad::Chord CurrentOrLastTriad::recognise(PitchClasses present) {
    // Without a set bit the shift below would be by 32, which is undefined.
    if (present == 0) return {};
    const int lowest = std::countr_zero(present);
    // F-A-C is bits 0, 3 and 8. It matches the row with root 8, and 0 + 8 is F.
    for (const Pattern& pattern : patterns)
        if (pattern.intervals == present >> lowest) return {pattern.type, (lowest + pattern.root) % 12};
    return {};
}

bool CurrentOrLastTriad::isNewChord(Chord found, PitchClasses present) const {
    const bool sameRoot = found.root == chord.root;
    // Fewer notes of the same chord are no news: E-G left over from C-E-G stays C.
    const bool addsNotes = (present & ~chordNotes) != 0 || (sameRoot && std::popcount(present) > 2);
    if (!addsNotes || found.type <= SingleNote) return false;
    // On the same root only another family counts, and a bare fifth has none, so C-G after C-min
    // changes nothing.
    return !sameRoot || (family(found.type) > 0 && family(found.type) != family(chord.type));
}

int32_t CurrentOrLastTriad::chordNameIndex() const {
    switch (chord.type) {
        case MajorThird:
        case Major:
        case Dominant7:
        case Major7:
            return chord.root * 3;
        case MinorThird:
        case Minor:
        case Minor7:
            return chord.root * 3 + 1;
        case Sus4:
            return chord.root * 3 + 2;
        default:
            // Only a fifth gets here, since isNewChord turns away single notes and unknown sets.
            return chord.root * 3 + (thirdIsMinor() ? 1 : 0);
    }
}

// A bare fifth takes its third from what was played last.
bool CurrentOrLastTriad::thirdIsMinor() const {
    return recency[(chord.root + 3) % 12] > recency[(chord.root + 4) % 12];
}

}  // namespace Zel::H3M
