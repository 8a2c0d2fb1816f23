#include <gtest/gtest.h>

#include <algorithm>

#include "tests/support/EffectHarness.h"

TEST(JunoChorus, PassesStereoFromTheFirstSampleWhileOffAndAgainAfterItWasOn) {
    auto chorus = makeEffect("JunoChorus");
    const Stereo input = noiseSignal(22050);
    EXPECT_EQ(chorus.render(input).right, input.right);
    chorus.set("Mode1Param", 1.0f);
    chorus.set("DryWetMixParam", 0.0f);
    const Stereo mono = chorus.render(input);
    EXPECT_NEAR(mono.left.back(), 0.5f * (input.left.back() + input.right.back()), 1e-4f);
    chorus.set("Mode1Param", 0.0f);
    chorus.render(input);
    EXPECT_EQ(chorus.render(input).right, input.right);
}

TEST(JunoChorus, StartsItsTapsAtOppositeEndsOfTheSweep) {
    const struct {
        float both, leftMs, rightMs;
    } cases[] = {{0.0f, 1.66f, 5.35f}, {1.0f, 0.85f, 1.50f}};
    for (const auto& [both, leftMs, rightMs] : cases) {
        auto chorus =
            makeEffect("JunoChorus", {{"Mode1Param", 1.0f}, {"Mode2Param", both}, {"DryWetMixParam", 1.0f}});
        chorus->prepare(nullptr);
        const Stereo echo = chorus.render(impulse(512, 0.1f));
        const auto delayMs = [](const auto& side) {
            return float(std::ranges::max_element(side) - side.begin() - 1) / 44.1f;
        };
        EXPECT_NEAR(delayMs(echo.left), leftMs, 0.05f);
        EXPECT_NEAR(delayMs(echo.right), rightMs, 0.05f);
    }
}
