/*
 * Checks the small classes that turn held keys into a decision: how loud a key is within a zone,
 * which note of several sounds, which keys are down and what chord they form. Most tests press
 * keys in a telling order, release some and compare what remains. Order matters throughout, since
 * the note stack and the key list both depend on when a key was pressed.
 */
#include "engine/midi/HeldNotes.h"

#include <gtest/gtest.h>

#include <vector>

#include "engine/midi/CurrentOrLastTriad.h"
#include "engine/midi/FadedRange.h"
#include "engine/midi/NoteStack.h"

using namespace Zel::H3M;

namespace {

H3Event noteOn(int32_t key) {
    return H3Event::noteOn(key, 100);
}

// Copies the keys into a vector of int, so that a whole list can be compared at once, order
// included.
std::vector<int> keysOf(const HeldNotes& notes) {
    return {notes.getKeys().begin(), notes.getKeys().end()};
}

}  // namespace

TEST(FadedRange, FadesInsideItsEnds) {
    FadedRange zone;
    EXPECT_EQ(zone.gainAt(0), 1.0f);
    EXPECT_EQ(zone.gainAt(127), 1.0f);
    zone.setLow(40);
    zone.setLowFade(3);
    zone.setHigh(80);
    zone.setHighFade(1);
    const struct {
        int32_t value;
        float gain;
    } cases[] = {{39, 0.0f}, {40, 0.25f}, {42, 0.75f}, {43, 1.0f}, {79, 1.0f}, {80, 0.5f}, {81, 0.0f}};
    for (const auto& [value, gain] : cases) EXPECT_EQ(zone.gainAt(value), gain) << value;
}

TEST(NoteStack, LetsTheModeDecideWhichNoteSounds) {
    const struct {
        int32_t mode;
        std::vector<bool> takesOver;
        std::vector<int> afterRelease;
    } cases[] = {
        {NoteStack::Last, {true, true, true, true}, {72, 60, 64}},
        {NoteStack::First, {true, false, false, false}, {64, 64, 64}},
        {NoteStack::Lowest, {true, true, false, false}, {60, 60, 64}},
        {NoteStack::Highest, {true, false, true, true}, {72, 64, 64}},
    };
    for (const auto& [mode, takesOver, afterRelease] : cases) {
        NoteStack stack;
        stack.setMode(mode);
        std::vector<bool> results;
        // push tells whether the new note takes over the sound. In Highest mode 60 does not,
        // because 64 is above it.
        for (int32_t key : {64, 60, 67, 72}) results.push_back(stack.push(noteOn(key)));
        EXPECT_EQ(results, takesOver) << mode;
        std::vector<int> current;
        // 64 stays down until the end, so there is always a current note to read here. In Last
        // mode, removing 67 leaves 72 sounding, and removing 72 falls back to 60.
        for (uint8_t key : {67, 72, 60}) current.push_back(stack.removeAndGetCurrent(key)->key);
        EXPECT_EQ(current, afterRelease) << mode;
        EXPECT_EQ(stack.removeAndGetCurrent(64), nullptr);
    }
}

TEST(NoteStack, KeepsTheNewestSixteenNotes) {
    NoteStack stack;
    // Seventeen notes for sixteen places: 40, the oldest, is dropped.
    for (int32_t key = 40; key < 57; ++key) stack.push(noteOn(key));
    stack.push(noteOn(41));  // again: becomes the newest
    EXPECT_EQ(stack.size(), 16);
    EXPECT_EQ(stack.getCurrent()->key, 41);
    stack.setMode(NoteStack::First);
    // Pressing 41 again took it from the oldest place, so 42 is now first. The new mode applies to
    // notes already held.
    EXPECT_EQ(stack.getCurrent()->key, 42);
}

TEST(HeldNotes, ListsKeysInTheOrderOfPressing) {
    HeldNotes notes;
    // Only 60, 52 and 67 count as changes: the second 60 is already held, and 128, -1 and 255 are
    // outside the 128 keys.
    for (int32_t key : {60, 52, 60, 67, 128, -1, 255}) notes.noteOn(key);
    EXPECT_EQ(notes.getChangeCount(), 3);
    notes.noteOff(52);
    notes.noteOff(52);
    EXPECT_EQ(keysOf(notes), (std::vector{60, 67}));
    notes.allNotesOff();
    EXPECT_EQ(keysOf(notes), std::vector<int>());
    // Releasing 52 counts once, its repeated release not at all, and allNotesOff as a single
    // change: 3 + 1 + 1.
    EXPECT_EQ(notes.getChangeCount(), 5);
    for (int32_t key = 0; key < 256; ++key) notes.noteOn(key);
    EXPECT_EQ(notes.getCount(), 128);
}

TEST(HeldNotes, PedalUpReleasesOnlyWhatThePedalHolds) {
    HeldNotes_withSustain notes;
    for (int32_t key : {60, 64, 67}) notes.noteOn(key);
    notes.setSustained(60, true);
    notes.setSustained(64, true);
    notes.setSustained(72, true);  // not held
    notes.noteOn(60);              // pressed again
    notes.noteOn(72);
    EXPECT_FALSE(notes.isSustained(60) || notes.isSustained(72));
    notes.releaseSustained();
    // Only 64 goes. Pressing 60 again took it from the pedal but kept its place in the list, and
    // 72 was not held when it was marked, so no mark waits for it.
    EXPECT_EQ(keysOf(notes), (std::vector{60, 67, 72}));
}

TEST(CurrentOrLastTriad, NamesChordsAndKeepsTheLastOne) {
    const struct {
        std::vector<int> keys;
        const char* name;
    } cases[] = {
        {{48, 52, 55}, "C-Maj"},
        {{76, 43, 60}, "C-Maj"},
        {{57, 60, 64}, "A-min"},
        {{48, 53, 55}, "C-sus4"},
        {{50, 53, 57, 60}, "D-min"},
        {{55, 59, 62, 65}, "G-Maj"},
        {{48, 52}, "C-Maj"},
        {{48, 60}, "A-Maj"},
        {{}, "A-Maj"},
        {{48, 49, 57, 50, 54}, "D-Maj"},  // C and C sharp are the most dissonant and are left out
    };
    for (const auto& [keys, name] : cases) {
        CurrentOrLastTriad triad;
        for (int key : keys) triad.noteOn(key);
        EXPECT_STREQ(triad.getChordName(), name);
        triad.allNotesOff();
        EXPECT_STREQ(triad.getChordName(), name) << "after release";
    }
}

TEST(CurrentOrLastTriad, FollowsAnExchangedThird) {
    CurrentOrLastTriad triad;
    for (int32_t key : {48, 52, 55}) triad.noteOn(key);
    triad.noteOff(52);
    // C and G alone leave the third open, so the name stays until the new third decides it.
    EXPECT_STREQ(triad.getChordName(), "C-Maj");
    triad.noteOn(51);
    EXPECT_STREQ(triad.getChordName(), "C-min");
    for (int32_t key = 60; key < 67; ++key) triad.noteOn(key);  // too many notes to be a chord
    EXPECT_STREQ(triad.getChordName(), "C-min");
}
