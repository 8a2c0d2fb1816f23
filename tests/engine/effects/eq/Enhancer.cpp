#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(Enhancer, AddsNothingByDefault) {
    auto enhancer = makeEffect("Enhancer");
    const Stereo input = noiseSignal(512);
    expectWindow(enhancer.render(input).left, input.left, 2e-6f);
}

TEST(Enhancer, LiftsLowsAndHighs) {
    auto lows = makeEffect("Enhancer", {{"LowGain", 1.0f}});
    EXPECT_NEAR(lows.render(Stereo(44100, 0.1f)).left.back(), 0.44f, 1e-4f);
    auto highs = makeEffect("Enhancer", {{"HighGain", 1.0f}});
    EXPECT_NEAR(gainInDb(highs, 100.0), 0.0, 0.1);
    EXPECT_GT(gainInDb(highs, 12000.0), 4.0);
}

// "-" inverts the overtones, not the sound that they come from.
TEST(Enhancer, AddsOvertonesOfEitherPolarity) {
    const Stereo input = sineWave(2000.0, 8192);
    const Stereo plain = makeEffect("Enhancer").render(input);
    const Stereo up = makeEffect("Enhancer", {{"Harmonics", 1.0f}}).render(input);
    const Stereo down = makeEffect("Enhancer", {{"Harmonics", 1.0f}, {"HarmPhase", 1.0f}}).render(input);
    EXPECT_GT(amplitudeAt(up.left, 4000.0), 0.05);
    for (size_t i = 0; i < input.size(); ++i)
        ASSERT_NEAR(up.left[i] - plain.left[i], plain.left[i] - down.left[i], 1e-6f) << i;
}
