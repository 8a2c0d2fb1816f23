#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/EffectHarness.h"

TEST(Distortion, HardClipsSoftBendsAndWrapFoldsBack) {
    Stereo square = sineWave(50.0, 22050);
    for (auto* side : {&square.left, &square.right})
        for (float& x : *side) x = std::copysign(0.5f, x);
    float levels[3];
    for (int mode = 0; mode < 3; ++mode) {
        auto distortion = makeEffect("Distortion", {{"Mode", 0.5f * float(mode)}, {"HighCut", 0.75f}});
        levels[mode] = std::abs(distortion.render(square).left[21900]);  // late in a half wave
    }
    EXPECT_NEAR(levels[1] / levels[0], 0.22 / 0.25, 0.02);
    EXPECT_NEAR(levels[2] / levels[0], 0.03 / 0.25, 0.02);
}

TEST(Distortion, MixAtZeroReturnsTheInput) {
    auto distortion = makeEffect("Distortion", {{"Mix", 0.0f}, {"Stereo", 1.0f}});
    const Stereo input = noiseSignal(4096);
    const Stereo output = distortion.render(input);
    EXPECT_TRUE(output.left == input.left && output.right == input.right);
}

TEST(Distortion, AnEdgeRestsInSilence) {
    auto distortion = makeEffect("Distortion", {{"Bias", 1.0f}, {"Mode", 0.5f}});
    EXPECT_LT(peakOf(distortion.renderSilence(4096).left), 1e-5f);
    distortion.set("Stereo", 1.0f);
    EXPECT_LT(peakOf(distortion.renderSilence(4096).right), 1e-5f);
}
