/*
 * Runs short patterns through the step sequencer and compares the note events with expected sample
 * times. usePattern fills the first lane and starts the transport, after which a test changes
 * gates, swing or position. Where nothing else is set, a step lasts 2000 samples and its note
 * sounds for half of that.
 */
#include "engine/midi/StepSequencer.h"

#include <gtest/gtest.h>

#include "tests/engine/midi/NoteLog.h"

using namespace Zel::H3M::Midi;

namespace {

struct PatternOnBench : testing::Test {
    void usePattern(std::vector<int32_t> notes) {
        log.context.playing = true;
        sequencer.fixedGateEnabled = false;
        sequencer.numSteps = int32_t(notes.size());
        for (size_t step = 0; step < notes.size(); ++step) sequencer.lanes[0].steps[step].note = notes[step];
        // Comes after the notes and the step count are in place, so the run starts from the
        // finished pattern.
        sequencer.resync();
    }
    NoteLog log;
    StepSequencer sequencer{log, 8, 2};
};

}  // namespace

TEST_F(PatternOnBench, SwingsAndSkipsInactiveSteps) {
    usePattern({60, 62, 64});
    sequencer.swing = 0.5f;
    sequencer.lanes[0].steps[2].active = false;
    sequencer.lanes[1].steps[2].note = 40;
    sequencer.lanes[1].transpose = 1;
    // Swing 0.5 makes steps last 3000 and 1000 samples in turn, counted on past the pattern's end:
    // the third lasts 3000 again, so 60 returns at 7000. There, lane 1 plays 40 + 1 while lane 0
    // is inactive.
    EXPECT_EQ(log.run(sequencer, 7100, 7), "+60@0 -60@1500 +62@3000 -62@3500 +41@4000 -41@5500 +60@7000");
}

TEST_F(PatternOnBench, OverlapsLegatoStepsAndHoldsTies) {
    usePattern({60, 62, 62, StepSequencerStep::tie, StepSequencerStep::none});
    sequencer.gates[0] = sequencer.gates[1] = StepSequencer::legato;
    // The next note starts before the legato one ends. A repeated 62 gets no note-off in between,
    // and the tie extends it by a step, from 4000 to 7000.
    EXPECT_EQ(log.run(sequencer, 10000), "+60@0 +62@2000 -60@2000 +62@4000 -62@7000");
}

TEST_F(PatternOnBench, EndsARepeatedLegatoNoteForInstrumentsThatWouldAddAVoice) {
    usePattern({60, 60});
    sequencer.gates[0] = sequencer.gates[1] = StepSequencer::legato;
    sequencer.endsRepeatedNotes = true;
    EXPECT_EQ(log.run(sequencer, 5000), "+60@0 -60@2000 +60@2000 -60@4000 +60@4000");
}

TEST_F(PatternOnBench, EndsANoteWhoseTieWasEditedAway) {
    usePattern({60, StepSequencerStep::tie});
    // Past 1000, where 60 would have ended without the tie, so it is still sounding when the tie
    // goes.
    log.run(sequencer, 1500);
    sequencer.lanes[0].steps[1].note = 65;
    EXPECT_EQ(log.run(sequencer, 2000), "+65@2000 -60@2000 -65@3000");
}

TEST_F(PatternOnBench, FollowsTheTransportToTheSampleFromAPreRoll) {
    usePattern({60, 61, 62, 63, 64});
    sequencer.samplesPerStep = 6000;
    log.context.position = -2.03125;  // 750 samples before step -8
    // Step -8 wraps to index 2 of the five steps, which holds 62.
    EXPECT_EQ(log.run(sequencer, 1024), "+62@750");
    log.context.playing = false;
    EXPECT_TRUE(log.run(sequencer, 976).starts_with("-62"));
    log.context.playing = true;
    log.context.position = 1.0;
    EXPECT_EQ(log.run(sequencer, 6100), "+64@2000 -64@5000 +60@8000");
    log.context.position = -1.0;
    // Returns the step counted from the song's start; the step within the pattern is -4 wrapped by
    // five, which is 1.
    EXPECT_EQ(sequencer.moveToSongPosition(), -4);
    EXPECT_EQ(sequencer.getCurrentStep(), 1);
}
