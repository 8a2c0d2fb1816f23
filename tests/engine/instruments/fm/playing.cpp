// What all FM instruments do with notes and controllers, heard on the simplest.
#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

#include "tests/support/SynthOnBench.h"

namespace {

// Takes fractions of a key as well. 69 gives 440 Hz and 71 gives 493.9 Hz, where a bend of two
// semitones must take key 69.
double hertzOf(double key) {
    return 440.0 * std::exp2((key - 69.0) / 12.0);
}

// Sustain at 1 lets a held note keep its level, so that results of levelOfKey from different
// moments can be compared. That method renders, so each call also moves the instrument on by 12000
// samples.
struct FmPlaying : testing::Test {
    FmPlaying() {
        synth.set("Op2Level", 0.0f);
        synth.set("Sustain", 1.0f);
    }
    // Amplitude of a key's fundamental in the next quarter second.
    double levelOfKey(double key) { return amplitudeAt(synth.render(12000).left, hertzOf(key), 48000.0); }

    InstrumentOnBench synth{"FMSynth"};
};

}  // namespace

TEST_F(FmPlaying, SoundsFromTheSampleOfTheEvent) {
    for (const int32_t offset : {0, 1, 31, 32, 77, 200}) {
        synth.noteOn(60, 127, offset);
        // The sample at the offset is itself still 0: with offset 31, samples 0 to 31 must be
        // exactly 0 and 32 is the first that is not.
        const Stereo sound = synth.render(256, 256);
        for (int32_t i = 0; i < 256; ++i)
            ASSERT_EQ(sound.left[size_t(i)] != 0.0f, i > offset) << "sample " << i << " of " << offset;
        synth.control(120, 0);
        synth.render(24000);  // what the DC blocker has left falls silent too
        ASSERT_EQ(synth.voices(), 0);
    }
}

TEST_F(FmPlaying, PlaysInTuneAndBends) {
    synth.noteOn(69);
    synth.render(4800);
    const double level = levelOfKey(69);
    EXPECT_GT(level, 0.1);
    synth.bend(2.0f);
    synth.render(9600);
    EXPECT_NEAR(levelOfKey(71), level, 0.001);
    EXPECT_LT(levelOfKey(69), 0.001);
}

TEST_F(FmPlaying, ThePedalHoldsWhatIsReleased) {
    synth.control(64, 127);
    synth.noteOn(60);
    synth.noteOn(67);
    synth.noteOff(60);
    // Half a second, so that key 60 would have died away had the pedal not held it.
    synth.render(24000);
    EXPECT_GT(levelOfKey(60), 0.1);
    synth.control(64, 0);
    synth.render(24000);
    EXPECT_LT(levelOfKey(60), 0.001);
    EXPECT_GT(levelOfKey(67), 0.1) << "still held";
    synth.control(64, 127);
    // Controller 123 is All Notes Off. The pedal is down again, and the voices must end all the
    // same.
    synth.control(123, 0);
    synth.render(48000);
    EXPECT_EQ(synth.voices(), 0);
}

TEST_F(FmPlaying, ANoteBeginsAsSoftlyAsThePedalSaysThatMovesWithIt) {
    // Runs with the pedal at its old place first. If the gain then glided down from there, the
    // first 10 ms of the note would be louder than the 0.1 s after them by more than the 10 %
    // allowed.
    synth.render(64);
    synth.control(11, 32);
    synth.noteOn(60, 127);
    const float beginning = synth.peak(480);
    EXPECT_LT(beginning, 1.1f * synth.peak(4800));
}

TEST_F(FmPlaying, EndsNotesThatAnotherPartNamesByTheirVoice) {
    synth.noteOn(60);
    synth.noteOn(60);
    // 0x80 | 1 is 129, beyond the keys 0 to 127: the top bit marks the rest as a voice number.
    // Both notes have key 60, so the key could not tell them apart.
    synth.noteOff(0x80 | 1);
    synth.render(48000);
    EXPECT_EQ(synth.voices(), 1);
}

TEST_F(FmPlaying, AMonoPatchReturnsToTheNoteThatIsStillHeld) {
    synth.patch->setParameter(Zel::H3M::PatchParameter::MonoMode, 1.0f);
    synth.noteOn(60);
    synth.noteOn(67);
    synth.render(4800);
    EXPECT_EQ(synth.voices(), 1);
    EXPECT_GT(levelOfKey(67), 0.1);
    // Key 60 has not been released, so it must sound again without a new note on.
    synth.noteOff(67);
    synth.render(4800);
    EXPECT_GT(levelOfKey(60), 0.1);
    synth.noteOff(60);
    synth.render(48000);
    EXPECT_EQ(synth.voices(), 0);
}

TEST_F(FmPlaying, AChordEndsKeyByKeyAfterASwitchToMono) {
    for (const int32_t key : {60, 64, 67}) synth.noteOn(key);
    synth.patch->setParameter(Zel::H3M::PatchParameter::MonoMode, 1.0f);
    synth.render(4800);
    const double level = levelOfKey(64);
    // The three voices began before the switch, so this release must end its own voice and leave
    // the other two as they are.
    synth.noteOff(67);
    synth.render(24000);
    EXPECT_EQ(synth.voices(), 2);
    EXPECT_NEAR(levelOfKey(64), level, 0.01);
    synth.noteOff(64);
    synth.noteOff(60);
    synth.render(48000);
    EXPECT_EQ(synth.voices(), 0);
}

TEST_F(FmPlaying, FadesTheLeastImportantNoteWhenThereAreTooMany) {
    // Sixteen notes, keys 50 to 80, with key 56 much softer. It is this soft note that must give
    // way, not the first one played, and until it has faded there are seventeen voices.
    for (int32_t key = 50; key < 82; key += 2) synth.noteOn(key, key == 56 ? 20 : 127);
    synth.render(480);
    synth.noteOn(90);
    EXPECT_EQ(synth.voices(), 17);
    synth.render(4800);
    EXPECT_EQ(synth.voices(), 16);
    EXPECT_LT(levelOfKey(56), 0.01);
    EXPECT_GT(levelOfKey(58), 0.05);
}

TEST_F(FmPlaying, RestsWhenAllIsSilent) {
    synth.render(64);
    EXPECT_TRUE(synth.flags & Zel::H3M::ProcessFlag::outputSilent);
    synth.noteOn(60);
    synth.render(64);
    // The flag must be cleared in the very 64 samples in which the note begins.
    EXPECT_FALSE(synth.flags & Zel::H3M::ProcessFlag::outputSilent);
    synth.noteOff(60);
    synth.render(48000);
    EXPECT_TRUE(synth.flags & Zel::H3M::ProcessFlag::outputSilent);
}

// A note with a DC offset would thump as it starts and ends, and take headroom from the others.
TEST(FmSound, HasNoDcOffsetWithFullFeedback) {
    for (const char* const type : {"FMSynth", "VO6"}) {
        SynthOnBench synth(type, "<Algorithm>8</Algorithm><Op4Level>1</Op4Level><Feedback>1</Feedback>");
        synth.noteOn(60);
        synth.render(24000);
        const std::vector<float> sound = synth.render(48000).left;
        // Silence has no offset either, so this makes sure that there is a sound to judge.
        EXPECT_GT(peakOf(sound), 0.05f) << type;
        // 0.0 makes the sum a double; an int 0 would cut it to a whole number after each sample.
        const double sum = std::accumulate(sound.begin(), sound.end(), 0.0);
        EXPECT_LT(std::fabs(sum) / double(sound.size()), 1e-4) << type;
    }
}
