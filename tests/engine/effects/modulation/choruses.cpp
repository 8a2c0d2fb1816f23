#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

namespace {

// Level that a constant input of 1 settles at, on both sides.
struct Settled {
    const char* type;
    EffectOnBench::Settings settings;
    float level;
};

const Settled settled[] = {
    {"Chorus", {}, 1.5f},  // 0.75 dry and 0.75 wet
    {"Chorus", {{"Mix", 1.0f}}, 1.0f},
    {"MultiChorus", {}, 1.0f},  // its low band passes at unity
    {"MultiChorus", {{"Mix", 1.0f}, {"LfoWave", 0.0f}, {"Mode", 1.0f}}, 1.0f},
    {"Ensemble", {}, 2.547f},
    {"Ensemble", {{"Mix", 1.0f}}, 2.25f},
};

}  // namespace

TEST(Choruses, HoldTheirLevels) {
    for (const Settled& row : settled) {
        EffectOnBench effect(row.type, row.settings);
        const Stereo output = effect.render(Stereo(88200, 1.0f));
        for (const size_t frame : {66150u, 80000u, 88199u}) {
            EXPECT_NEAR(output.left[frame], row.level, 0.002f) << row.type;
            EXPECT_NEAR(output.right[frame], row.level, 0.002f) << row.type;
        }
    }
}

TEST(Chorus, MovesBothSidesTogetherWithoutOffset) {
    auto chorus = makeEffect("Chorus", {{"LfoPhase", 0.5f}, {"Mix", 1.0f}});
    const Stereo output = chorus.render(sineWave(440.0, 44100));
    EXPECT_EQ(output.left, output.right);
    chorus.set("LfoPhase", 1.0f);
    const Stereo apart = chorus.render(sineWave(440.0, 44100));
    EXPECT_NE(apart.left, apart.right);
}

TEST(DimensionChorus, GivesEachSideAnEchoOfItsOwn) {
    auto chorus = makeEffect("DimensionChorus");
    const Stereo result = chorus.render(impulse(1024));
    const auto echoes = [](const std::vector<float>& side) {
        int count = 0;
        for (size_t i = 10; i < side.size(); ++i) count += side[i] < -0.05f && side[i - 1] >= -0.05f;
        return count;
    };
    EXPECT_EQ(echoes(result.left), 1);
    EXPECT_EQ(echoes(result.right), 1);
    EXPECT_NE(result.left, result.right);
}

TEST(VintageChorus, AddsTheSameEchoToBothSides) {
    auto chorus = makeEffect("VintageChorus", {{"Mix", 1.0f}});
    const Stereo input = noiseSignal(8192);
    const Stereo output = chorus.render(input);
    for (size_t i = 4096; i < 8192; ++i)
        ASSERT_NEAR(output.left[i] - 0.71f * input.left[i], output.right[i] - 0.71f * input.right[i], 1e-5f);
}
