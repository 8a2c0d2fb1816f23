#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(Dyn3Compressor, BendsAroundItsThreshold) {
    const struct {
        float ratio, knee;
        double in, out;  // dB
    } cases[] = {
        {0.0f, 0.5f, 0.0, 0.0},       {0.75f, 0.0f, -20.0, -20.0}, {0.75f, 0.0f, 0.0, -8.91},
        {0.75f, 1.0f, -12.0, -14.78}, {0.75f, 1.0f, -28.0, -28.0}, {1.0f, 0.0f, 0.0, -11.88},
    };
    for (const auto& [ratio, knee, in, out] : cases) {
        auto compressor = makeEffect("Dyn3Compressor", {{"Ratio", ratio}, {"Knee", knee}, {"Output", 0.0f}});
        const Stereo output = compressor.render(Stereo(44100 * 2, float(std::pow(10.0, in / 20.0))));
        EXPECT_NEAR(20.0 * std::log10(output.left.back()), out, 0.05) << ratio << " " << knee << " " << in;
    }
}

// It once muted sound near the threshold while the knee opened or closed.
TEST(Dyn3Compressor, KeepsPlayingWhileTheKneeMoves) {
    auto compressor = makeEffect("Dyn3Compressor", {{"Output", 0.0f}, {"Knee", 0.0f}});
    const Stereo level(4096, 0.25f);
    for (const float knee : {0.005f, 1.0f, 0.001f, 0.0f}) {
        compressor.render(level);
        compressor.set("Knee", knee);
        for (const float x : compressor.render(level).left) ASSERT_GT(x, 0.15f) << knee;
    }
}

TEST(Dyn3Compressor, MixesTheDrySoundWithoutItsOutputGain) {
    auto compressor = makeEffect("Dyn3Compressor", {{"Mix", 0.0f}, {"Output", 1.0f}});
    const Stereo input = noiseSignal(1024);
    EXPECT_EQ(compressor.render(input).left, input.left);
}
