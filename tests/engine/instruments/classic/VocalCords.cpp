#include "tests/engine/instruments/classic/PresetBench.h"

using namespace Zel::H3M;

TEST(VocalCords, ScoopsUpToItsNote) {
    PresetBench singer("VocalCords",
                       {{"Scoop", 1.0f}, {"Jitter", 0.0f}, {"VibDepth", 0.0f}, {"VibRate", 0.0f}});
    singer.noteOn(60);
    EXPECT_LT(singer.pitch(0.06), 254.0);
    singer.play(1.0);
    EXPECT_NEAR(singer.pitch(), 261.6, 0.3);
}

TEST(VocalCords, DeepensItsVibratoWithPressure) {
    const auto swingAt = [](int32_t pressure) {
        PresetBench singer("VocalCords", {{"Jitter", 0.0f}, {"VibAT", 0.7f}});
        singer.noteOn(60);
        singer.send(H3Event::channelPressure(pressure));
        singer.play(0.5);
        double swing = 0.0;
        for (int32_t window = 0; window < 8; ++window)
            swing = std::max(swing, std::abs(singer.pitch(0.06) - 261.6));
        return swing;
    };
    EXPECT_GT(swingAt(127), 4.0 * swingAt(0));
}

TEST(VocalCords, ReturnsToTheHeldKeyInMonoMode) {
    PresetBench singer("VocalCords", {{"Mono", 1.0f}, {"Jitter", 0.0f}, {"VibDepth", 0.0f}});
    singer.noteOn(57);
    singer.noteOn(64);
    singer.play(0.5);
    EXPECT_NEAR(singer.pitch(), 329.6, 1.0);
    singer.noteOff(64);
    singer.play(0.5);
    EXPECT_NEAR(singer.pitch(), 220.0, 1.0);
    EXPECT_EQ(singer.voices(), 1);
}

TEST(VocalCords, StaysFiniteOnTheHighestKeys) {
    PresetBench singer("VocalCords", {{"Octave", 1.0f}}, 22050.0f);
    singer.noteOn(127);
    const std::vector<float> sound = singer.listen(0.5);
    EXPECT_TRUE(allFinite(sound));
    EXPECT_LT(peakOf(sound), 2.0f);
}
