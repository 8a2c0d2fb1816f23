#include <random>

#include "tests/engine/instruments/drums/DrumOnBench.h"

using namespace Zel::H3M;

namespace {

// Writes down the weight of each voice that starts: 8 for one from the cache.
struct StartedVoices final : kxObserver {
    int32_t notify(kxDSP*, int32_t code, int32_t, float, void* data, int32_t) override {
        if (code == ObserverCode::mayVoiceStart) *static_cast<int32_t*>(data) = 1;
        if (code == ObserverCode::voiceStarted) lastTag = *static_cast<int32_t*>(data);
        return 0;
    }
    static StartedVoices& of(DrumOnBench& drum) {
        drum.dsp->setObserver(std::make_unique<StartedVoices>());
        return *static_cast<StartedVoices*>(drum.dsp->getObserver());
    }
    bool wasCached() const { return lastTag == 8; }

    int32_t lastTag = 0;
};

double pitchAt(const Stereo& sound, double start, double seconds = 0.2) {
    return pitchOf(std::span(sound.left).subspan(size_t(start * 48000), size_t(seconds * 48000)), 48000.0);
}

}  // namespace

TEST(DrumSynth, AnEqualHitComesFromTheCacheUntilAKnobMoves) {
    DrumOnBench drum("Kick", "Trance");
    const StartedVoices& started = StartedVoices::of(drum);
    const Stereo first = drum.hit(48000);
    EXPECT_EQ(started.lastTag, 58);
    EXPECT_LT(largestDifference(drum.hit(48000).left, first.left), 1e-4f);
    EXPECT_TRUE(started.wasCached());

    drum.set("Macro1", 0.6f);
    EXPECT_GT(largestDifference(drum.hit(48000).left, first.left), 0.1f);
    EXPECT_FALSE(started.wasCached());
}

TEST(DrumSynth, AHitThatIsCutShortIsRecordedToItsEndInTheBackground) {
    for (const char* model : {"Trance", "Natural B"}) {
        DrumOnBench drum("Kick", model), untouched("Kick", model);
        const StartedVoices& started = StartedVoices::of(drum);
        drum.hit(1000);
        drum.hit(96000);
        EXPECT_FALSE(started.wasCached());
        EXPECT_LT(largestDifference(drum.hit(48000).left, untouched.hit(48000).left), 1e-3f) << model;
        EXPECT_TRUE(started.wasCached());
    }
}

TEST(DrumSynth, ARecordingThatIsBrokenOffOrTooLoudIsNeverPlayed) {
    DrumOnBench drum("Kick", "Trance");
    const StartedVoices& started = StartedVoices::of(drum);
    drum.hit(1000);
    static_cast<DrumSynth*>(drum.dsp)->stealVoice(3, true);
    drum.render(48000);
    drum.hit(48000);
    EXPECT_FALSE(started.wasCached());

    drum.set("KHarm", 1.0f);
    drum.set("KLevel", 1.0f);
    const Stereo loud = drum.hit(48000);
    EXPECT_EQ(largestDifference(drum.hit(48000).left, loud.left), 0.0f);
}

TEST(DrumSynth, ANewRecordingLetsAHitFromTheCacheRingOut) {
    DrumOnBench drum("Tom", "Pitch");
    const Stereo whole = drum.hit(96000);
    drum.hit(10);
    drum.set("MKtLevel", 0.0f);
    drum.noteOn(36, 100, 1);
    const Stereo rest = drum.render(100);
    EXPECT_LT(largestDifference(rest.left, std::span(whole.left).subspan(10)), 0.2f * peakOf(whole.left));
}

TEST(DrumSynth, AHitChokesTheOneBeforeItAtItsOwnSample) {
    DrumOnBench drum("Kick", "Trance"), alone("Kick", "Trance");
    const Stereo whole = alone.hit(1512);
    drum.hit(1000);
    drum.noteOn(36, 1, 100);
    const Stereo sound = drum.render(512, 512);
    EXPECT_LT(largestDifference(std::span(sound.left).first(100), std::span(whole.left).subspan(1000)),
              1e-4f);
    EXPECT_LT(peakOf(std::span(sound.left).subspan(300)), 0.001f);
}

TEST(DrumSynth, KicksSweepToTheirPitchWhichFollowsTheKey) {
    for (const auto& [model, hz] : {std::pair{"Eighty", 49.0}, {"Hybrid", 50.0}}) {
        DrumOnBench drum("Kick", model);
        const Stereo low = drum.hit(24000);
        EXPECT_NEAR(pitchAt(low, 0.2), hz, 0.5) << model;
        EXPECT_NEAR(pitchAt(drum.hit(24000, 48), 0.2), 2.0 * hz, 1.0) << model;
    }
    DrumOnBench tom("Tom", "Pitch");
    const Stereo sound = tom.hit(48000);
    EXPECT_GT(pitchAt(sound, 0.0, 0.03), 300.0);
    EXPECT_NEAR(pitchAt(sound, 0.7), 92.0, 1.0);
}

TEST(DrumSynth, AHeldKickGlidesAndNoKeyBlocksItForGood) {
    DrumOnBench drum("Kick", "Eighty");
    drum.noteOn(36);
    drum.render(7600);
    const float before = drum.peak(2000);
    drum.noteOn(43, 127, 10);
    const Stereo glide = drum.render(19200);
    EXPECT_LT(peakOf(glide.left), before) << "there is no new attack";
    EXPECT_NEAR(pitchAt(glide, 0.2), 49.0 * 1.4983, 1.0);
    EXPECT_EQ(drum.voices(), 1);

    drum.control(Controller::allNotesOff, 0);
    drum.render(4800);
    drum.noteOn(38);
    EXPECT_GT(drum.peak(4800), 0.2f);
}

TEST(DrumSynth, ANoteOffAlwaysEndsAnEndlessHold) {
    for (const bool switchesToOneshot : {false, true}) {
        DrumOnBench drum("Kick", "Ninety");
        drum.set("MK9Hold", 1.0f);
        drum.set("Oneshot", 0.0f);
        drum.noteOn(36);
        if (switchesToOneshot) {
            drum.render(96000);
            EXPECT_GT(drum.peak(4800), 0.1f);
            drum.set("Oneshot", 1.0f);
        }
        drum.noteOff(36);
        drum.render(96000);
        EXPECT_EQ(drum.voices(), 0);
    }
}

TEST(DrumSynth, AClapIsABurstOfGrains) {
    DrumOnBench drum("Clap", "Clap");
    drum.set("MGn2On", 0.0f);
    drum.set("MGnGrainSpeedVari", 0.0f);
    const Stereo sound = drum.hit(4800);
    const auto levelAt = [&](size_t frame) { return rmsOf(std::span(sound.left).subspan(frame, 150)); };
    int bursts = 1;
    for (size_t start = 505; start < 4000; start += 505)
        bursts += levelAt(start + 30) > 2.0f * levelAt(start - 150);
    EXPECT_EQ(bursts, 4);
}

TEST(DrumSynth, EveryValueOfEveryParameterStaysFinite) {
    std::minstd_rand random;
    for (const float rate : {22050.0f, 192000.0f, 384000.0f}) {
        DrumOnBench drum("Kick", "Eighty", rate);
        for (int round = 0; round < 150; ++round) {
            for (int32_t index = 1; index < Drum::parameterCount; ++index)
                drum.setParameter(index, round % 2 ? float(random() % 2) : float(random() % 1000) / 999.0f);
            const Stereo sound = drum.hit(4096, int32_t(random() % 128), 127);
            ASSERT_TRUE(allFinite(sound.left) && allFinite(sound.right)) << rate << " Hz, round " << round;
            ASSERT_LT(peakOf(sound.left), 1e4f) << rate << " Hz, round " << round;
        }
    }
}
