#include <gtest/gtest.h>

#include "tests/engine/instruments/classic/ClassicBench.h"
#include "tests/support/Folders.h"

namespace {

struct Strings : ClassicBench {
    explicit Strings(float sampleRate = 44100.0f) : ClassicBench("PhysicalModel", sampleRate) {
        EXPECT_TRUE(load(builtContent("/Attacks/Pick.wav")));
    }
};

TEST(PhysicalModel, IsInTune) {
    Strings strings;
    strings.noteOn(69);
    EXPECT_NEAR(strings.pitch(), 440.0, 0.7);
}

TEST(PhysicalModel, NoKeyRunsAway) {
    for (const float rate : {22050.0f, 44100.0f}) {
        Strings strings(rate);
        for (const auto& [damping, inharmonic] : {std::pair{0.95f, 1.0f}, {0.0f, 0.0f}, {0.0f, 1.0f}}) {
            strings.edit("Damping", damping);
            strings.edit("Inharmonic", inharmonic);
            for (int32_t key = 0; key < 128; ++key) {
                strings.noteOn(key);
                const float early = strings.peak(12000), late = strings.peak(12000);
                ASSERT_LE(late, early) << "key " << key << " at " << rate;
                ASSERT_LT(early, 20.0f) << "key " << key << " at " << rate;
                strings.dsp->releaseVoices();  // which must return the delay line
                ASSERT_TRUE(early > 0.0f || key > 124) << "key " << key << " at " << rate;
            }
        }
    }
}

TEST(PhysicalModel, HighNotesLeaveNoOffset) {
    Strings strings;
    for (int32_t key = 100; key < 108; ++key) strings.noteOn(key);
    strings.render(4410);
    double sum = 0.0;
    for (const float sample : strings.render(22050).left) sum += sample;
    EXPECT_NEAR(sum / 22050.0, 0.0, 0.001);
}

TEST(PhysicalModel, ANoteWithoutADelayLineWaitsForIdle) {
    Strings strings;
    for (int32_t key = 40; key < 48; ++key) strings.noteOn(key);
    strings.render(44100);
    strings.noteOn(69);
    const auto heard = [&] { return amplitudeAt(strings.render(8192).left, 440.0); };
    const double before = heard();
    strings.idle();
    EXPECT_GT(heard(), 2.0 * before);
}

TEST(PhysicalModel, AllNotesOffEndsItsNotes) {
    Strings strings;
    strings.noteOn(0);
    strings.noteOn(60);
    strings.control(Zel::H3M::Controller::allNotesOff, 0);
    strings.render(22050);
    EXPECT_EQ(strings.voices(), 0);
}

}  // namespace
