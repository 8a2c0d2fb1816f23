#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

#include "engine/effects/modulation/VintageFlanger.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

struct Still {
    const char* type;
    EffectOnBench::Settings settings;
    std::vector<double> notches;  // Hz
};

const Still stillPhasers[] = {
    {"Phaser", {{"Depth", 0.0f}, {"Feedback", 0.0f}}, {288, 1074, 3913}},
    {"Phaser", {{"Depth", 0.0f}, {"Feedback", 0.0f}, {"Poles", 0.0f}}, {1074}},
    {"VintagePhaser", {{"Depth", 0.0f}, {"Model", 0.33f}}, {205, 1193}},
};

std::vector<double> notchesOf(EffectOnBench& phaser) {
    constexpr size_t length = 16384;
    phaser.renderSilence(4410);
    Stereo input(length);
    input.left[length / 2] = 1.0f;
    const Stereo result = phaser.render(input);
    std::vector<double> frequencies, gains, found;
    for (double hz = 60.0; hz < 12000.0; hz *= std::exp2(1.0 / 48.0)) {
        frequencies.push_back(hz);
        gains.push_back(amplitudeAt(result.left, hz) * length / 4);
    }
    for (size_t i = 1; i + 1 < gains.size(); ++i)
        if (gains[i] < 0.2 && gains[i] < std::min(gains[i - 1], gains[i + 1]))
            found.push_back(frequencies[i]);
    return found;
}

}  // namespace

TEST(Phasers, CutANotchForEachPairOfPoles) {
    for (const Still& row : stillPhasers) {
        EffectOnBench phaser(row.type, row.settings);
        const std::vector<double> found = notchesOf(phaser);
        ASSERT_EQ(found.size(), row.notches.size()) << row.type;
        for (size_t i = 0; i < found.size(); ++i)
            EXPECT_NEAR(found[i] / row.notches[i], 1.0, 0.02) << row.type;
    }
}

TEST(Phasers, ShowWhatTheirOffsetMeans) {
    auto phaser = makeEffect("VintagePhaser");
    EXPECT_EQ(phaser.text("Offset"), "0 deg");
    phaser.set("OffsetType", 1.0f);
    EXPECT_EQ(phaser.text("Offset"), "100 %");
}

// Locked to the song, they follow it through locates and the pre-roll.
TEST(Sweeps, StayInBoundsWhereverTheSongJumps) {
    for (const char* type : {"Phaser", "Flanger"}) {
        auto effect = makeEffect(type, {{"Sync", 1.0f}, {"Rate", 0.0f}, {"Depth", 1.0f}});
        std::minstd_rand random(3);
        float peak = 0.0f;
        for (int jump = 0; jump < 400; ++jump) {
            effect.context.position = double(random() % 100000) * 0.01 - 100.0;
            peak = std::max(peak, peakOf(effect.render(noiseSignal(1024, 0.25f)).left));
        }
        EXPECT_LT(peak, 4.0f) << type;
    }
}

TEST(Flanger, CancelsTheSoundWhereItMeetsItself) {
    auto flanger = makeEffect("Flanger", {{"Depth", 0.0f}, {"PreDelay", 0.0f}, {"Invert", 1.0f}});
    EXPECT_LT(gainInDb(flanger, 1000.0), -48.0);
}

TEST(Flanger, IsHeardForTwoBeatsAfterItsTrigger) {
    auto flanger = makeEffect("Flanger", {{"Mix", 0.0f}});
    const auto changes = [&] {
        const Stereo tone = sineWave(440.0, 4410);
        return flanger.render(tone).left != tone.left;
    };
    EXPECT_FALSE(changes());
    flanger.set("Trigger", 1.0f);
    changes();
    flanger.set("Trigger", 0.0f);
    EXPECT_TRUE(changes());
    flanger.renderSilence(3 * 22050);
    EXPECT_FALSE(changes());
}

TEST(VintageFlanger, DelaysByItsShortestTimeWithoutDepth) {
    auto flanger = makeEffect("VintageFlanger", {{"Depth", 0.0f}, {"Feedback", 0.0f}, {"Mix", 1.0f}});
    const Stereo result = flanger.render(impulse(64));
    EXPECT_NEAR(result.left[35], 0.72f, 0.001f);
    EXPECT_NEAR(result.left[36], 0.28f, 0.001f);
}

TEST(VintageFlanger, SelfOscillatesOnlyWithStrongFeedback) {
    H3ProcessContext context;
    const auto levelAfterAWhile = [&](bool strong) {
        VintageFlanger flanger(nullptr, &context, strong);
        flanger.setParameter(flanger.findParameter("Feedback", 0), 1.0f);
        flanger.prepare(&context);
        Stereo sound = impulse(4096);
        for (int block = 0; block < 200; ++block) {
            float* channels[] = {sound.left.data(), sound.right.data()};
            int32_t flags = 0;
            flanger.process(channels, channels, 4096, &flags, 0);
            if (block < 199) sound = Stereo(4096);
        }
        return peakOf(sound.left);
    };
    EXPECT_GT(levelAfterAWhile(true), 0.01f);
    EXPECT_LT(levelAfterAWhile(false), 0.001f);
}
