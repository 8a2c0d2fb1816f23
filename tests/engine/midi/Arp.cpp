/*
 * Feeds keys to the arpeggiator and compares the notes it generates, as NoteLog writes them down,
 * with expected orders and sample times. Keys go in between runs, and log.run moves the
 * arpeggiator and the clock forward together. The log's time continues from run to run, while its
 * list of started keys begins anew with each.
 */
#include "engine/midi/Arp.h"

#include <gtest/gtest.h>

#include "tests/engine/midi/NoteLog.h"

using Zel::H3M::Midi::Arp;

namespace {

struct ArpOnBench : testing::Test {
    ArpOnBench() {
        arp.stepLength = 1000;
        arp.setEnabled(true);
    }
    // Declared before the arp, which keeps a connection to it, so that it is constructed first and
    // destroyed last.
    NoteLog log;
    Arp arp{log};
};

}  // namespace

TEST(Arp, PlaysTheOrderOfEachMode) {
    const struct {
        int32_t mode, octaves;
        std::vector<int32_t> held;
        const char* expected;
        int32_t interleave = 1;
        bool resetsInterleave = false;
    } cases[] = {
        {Arp::AsPlayed, 2, {64, 60, 67, 60}, "64 67 60 76 79 72 64 67"},
        {Arp::Up, 2, {64, 60, 67}, "60 64 67 72 76 79 60 64"},
        {Arp::Down, 2, {64, 60, 67}, "79 76 72 67 64 60 79 76"},
        {Arp::UpDown, 2, {60, 64}, "60 64 72 76 72 64 60 64"},
        {Arp::UpDown, 3, {60}, "60 72 84 72 60 72 84 72"},
        {Arp::UpDownRepeat, 3, {60}, "60 72 84 84 72 60 60 72"},
        {Arp::DownUp, 1, {60, 64, 67}, "67 64 60 64 67 64 60 64"},
        {Arp::DownUpRepeat, 1, {60, 64, 67}, "67 64 60 60 64 67 67 64"},
        {Arp::Random, 2, {0}, "0 12 0 12 0 12 0 12"},
        {Arp::Up, 1, {1, 2, 3, 4, 5}, "1 3 2 4 3 5 4 1", 2},
        {Arp::Up, 1, {1, 2, 3, 4, 5}, "1 3 2 4 3 5 1 3", 2, true},
    };
    for (const auto& [mode, octaves, held, expected, interleave, resetsInterleave] : cases) {
        NoteLog log;
        Arp arp(log);
        arp.mode = mode;
        arp.octaves = octaves;
        arp.interleave = interleave;
        arp.resetInterleaveAtCycleEnd = resetsInterleave;
        log.context.playing = true;
        for (const int32_t key : held) arp.addNote(key, 100, 0);
        arp.setEnabled(true);
        log.run(arp, 16000);
        EXPECT_EQ(log.keys, expected);
    }
}

TEST_F(ArpOnBench, TimesRhythmAndSwingFromTheFirstKey) {
    arp.rhythmPattern = 8;  // a note, a rest, a long note
    arp.swing = 0.5f;
    arp.addNote(60, 100, 100);
    // Swing makes entries last 1.5 and 0.5 times their length in turn, and notes sound for half of
    // it. The first lasts 1500 samples, the rest 500, the long note 2 * 1500 = 3000, the next note
    // 500. The key's offset of 100 spans many blocks of 7.
    EXPECT_EQ(log.run(arp, 5500, 7), "+60@100 -60@850 +60@2100 -60@3600 +60@5100 -60@5350");
}

TEST_F(ArpOnBench, WaitsForTheBeatWhileTheTransportPlays) {
    log.context.playing = true;
    // A quarter is 24000 samples, so the beat comes 700 samples into the run, and the key pressed
    // at 100 has to wait for it.
    log.context.position = -1.0 - 700.0 / 24000.0;
    arp.addNote(60, 100, 100);
    EXPECT_EQ(log.run(arp, 1300), "+60@700 -60@1200");
}

TEST_F(ArpOnBench, StartsAtOnceWhenSwitchedOnAgainAndEndsItsNoteWhenSwitchedOff) {
    arp.octaves = 2;
    arp.addNote(0, 100, 0);
    // Stops 200 samples into step 49, an odd one, so the upper octave, 12, is still sounding.
    log.run(arp, 49200);
    arp.setEnabled(false);
    EXPECT_EQ(log.run(arp, 800), "-12@49200");
    arp.removeNote(0);
    arp.addNote(62, 100, 0);
    arp.setEnabled(true);
    EXPECT_EQ(log.run(arp, 100), "+62@50000");
}

TEST_F(ArpOnBench, HoldsAChordUntilALaterKeyReplacesIt) {
    arp.setHold(true);
    // Replacing the chord before the second key must not drop 60, which is still down.
    for (const int32_t key : {60, 64}) arp.replaceHeldChord(100), arp.addNote(key, 100, 0);
    log.run(arp, 900);
    for (const int32_t key : {60, 64}) arp.removeNote(key);
    log.run(arp, 2000);
    EXPECT_EQ(log.keys, "64 60");
    // Now that both keys are up, the held chord gives way to the new key.
    arp.replaceHeldChord(100);
    arp.addNote(70, 100, 0);
    log.run(arp, 2100);
    EXPECT_EQ(log.keys, "70 70");
    arp.removeNote(70);
    arp.setHold(false);
    // With hold off and no key down nothing keeps 70 alive: its note ends and no other starts.
    EXPECT_TRUE(log.run(arp, 5000).starts_with("-70"));
    EXPECT_EQ(log.keys, "");
}
