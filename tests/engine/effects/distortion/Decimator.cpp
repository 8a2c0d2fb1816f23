#include <gtest/gtest.h>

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

TEST(Decimator, AntiAliasTakesTheReflectionsAway) {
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
