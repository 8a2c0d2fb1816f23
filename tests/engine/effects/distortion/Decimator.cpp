#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/EffectHarness.h"

TEST(Decimator, LeavesTheSoundAloneByDefault) {
    auto decimator = makeEffect("Decimator");
    EXPECT_NEAR(gainInDb(decimator, 1000.0), 0.0, 0.02);
}

TEST(Decimator, OneBitHasThreeLevels) {
    auto decimator = makeEffect("Decimator", {{"BitDepth", 0.0f}});
    const float inputs[] = {-0.9f, -0.1f, 0.5f, 0.99f};
    const float levels[] = {-0.2814f, -0.0314f, -0.0314f, 0.2186f};
    for (size_t i = 0; i < 4; ++i)
        EXPECT_NEAR(decimator.render(Stereo(1, inputs[i])).left[0], levels[i], 0.002f);
}

TEST(Decimator, AntiAliasRemovesTheImages) {
    const auto reflection = [](float antiAlias) {  // of 15 kHz at 8 kHz
        auto decimator = makeEffect("Decimator", {{"SampleRate", 0.602f}, {"AntiAlias", antiAlias}});
        EXPECT_EQ(decimator.text("SampleRate"), "8.00 kHz");
        return amplitudeAt(decimator.render(sineWave(15000.0, 4410)).left, 1000.0);
    };
    EXPECT_GT(reflection(0.0f), 0.1);
    EXPECT_LT(reflection(1.0f), 0.01);
}

TEST(Decimator, SwitchingAntiAliasDoesNotThump) {
    auto decimator = makeEffect("Decimator", {{"Mix", 1.0f}});
    decimator.render(sineWave(100.0, 22160, 0.5f));  // ends on a crest
    decimator.set("AntiAlias", 1.0f);
    EXPECT_LT(peakOf(decimator.render(Stereo(512, 0.5f)).left), 0.55f);
}

// The LFO sets how long samples are held, so the count of equal neighbours shows its steps.
TEST(Decimator, SyncedSampleAndHoldStepsOnceInItsNoteValue) {
    auto decimator = makeEffect("Decimator", {{"SampleRate", 0.2f},
                                              {"LfoSync", 1.0f},
                                              {"LfoRate", 0.6f},
                                              {"LfoWave", 5.0f / 6.0f},
                                              {"LfoDepth", 0.85f}});
    ASSERT_EQ(decimator.text("LfoRate"), "4 ");
    decimator.context.playing = true;
    constexpr size_t beat = 22050;
    const auto output = decimator.render(noiseSignal(8 * beat)).left;
    const auto stepsIn = [&](size_t start) {
        int count = 0;
        for (size_t i = start; i < start + 8000; ++i) count += std::fabs(output[i] - output[i - 1]) > 0.003f;
        return count;
    };
    int changes = 0;
    for (size_t start = beat; start < output.size(); start += beat) {
        EXPECT_NEAR(stepsIn(start + 13000), stepsIn(start + 2000), 0.04 * stepsIn(start + 2000)) << start;
        changes += std::abs(stepsIn(start + 2000) - stepsIn(start - 9000)) > 20;
    }
    EXPECT_GE(changes, 4);
}
