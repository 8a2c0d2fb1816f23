#include <gtest/gtest.h>

#include "tests/support/SynthOnBench.h"

TEST(DrexSynthDemo, PlaysItsNoteFromTheEventsSampleAndFadesInASecond) {
    SynthOnBench demo("DrexSynthDemo");
    demo.noteOn(69, 100, 100);
    const Stereo sound = demo.render(4800, 512);
    EXPECT_EQ(peakOf(std::span(sound.left).first(101)), 0.0f);
    EXPECT_GT(sound.left[101], 0.0f);
    EXPECT_NEAR(peakOf(sound.left), 0.25f, 0.001f);
    EXPECT_NEAR(pitchOf(sound.left, 48000.0), 440.0, 0.5);
    demo.bend(12.0f);  // the whole way, which is always a whole tone
    EXPECT_NEAR(pitchOf(demo.render(4800).left, 48000.0), 493.9, 0.5);

    demo.noteOff(69);
    demo.render(24000);
    EXPECT_NEAR(demo.peak(200), 0.125f, 0.002f);
    demo.render(24000);
    EXPECT_EQ(demo.reportedVoices(), 0);
}
