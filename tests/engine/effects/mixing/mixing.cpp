#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(Gain, HasTwoLaws) {
    auto gain = makeEffect("Gain");
    EXPECT_NEAR(gain.render(Stereo(512, 0.1f)).left.back(), 0.1f, 1e-5f);
    EXPECT_EQ(gain.text("Vol"), "0.00 dB");
    EXPECT_TRUE(gain->setProperty(code("smal"), nullptr, 0));
    EXPECT_NEAR(gain.render(Stereo(44100, 0.1f)).left.back(), 0.26015f, 1e-4f);
    EXPECT_EQ(makeEffect("Gain").text("Vol"), "0.00 dB") << "each has its own law";
}

TEST(Gain, MetersQuietSoundAfterLoudSound) {
    auto gain = makeEffect("Gain");
    gain.render(Stereo(44100, 0.5f));
    EXPECT_NEAR(gain.meter(code("RMmt")), 1.0f + 0.2f * std::log10(0.5f), 1e-3f);
    gain.render(Stereo(44100, 1e-4f));
    EXPECT_NEAR(gain.meter(code("RMmt")), 0.2f, 1e-3f);
}

TEST(StereoPanTrim, PlacesEachSide) {
    const struct {
        EffectOnBench::Settings settings;
        float left, right;  // of 0.5 on the left and 0.25 on the right
    } cases[] = {
        {{}, 0.5f, 0.25f},
        {{{"PanL", 1.0f}, {"PanR", 0.0f}}, 0.25f, 0.5f},
        {{{"PanL", 0.5f}}, 0.25f, 0.5f},
        {{{"PhaseLL", 1.0f}}, -0.5f, 0.25f},
        {{{"LevelL", 0.0f}}, 0.0f, 0.25f},
    };
    for (const auto& [settings, left, right] : cases) {
        auto trim = makeEffect("StereoPanTrim", settings);
        Stereo input(64, 0.5f);
        std::fill(input.right.begin(), input.right.end(), 0.25f);
        const Stereo output = trim.render(input);
        EXPECT_EQ(output.left.back(), left);
        EXPECT_EQ(output.right.back(), right);
    }
}

TEST(StereoWidth, FoldsToMono) {
    auto width = makeEffect("StereoWidth", {{"Width", 0.0f}});
    const Stereo input = noiseSignal(512);
    const Stereo output = width.render(input);
    for (size_t i = 0; i < 512; ++i) {
        ASSERT_NEAR(output.left[i], 0.5f * (input.left[i] + input.right[i]), 1e-6f);
        ASSERT_NEAR(output.right[i], output.left[i], 1e-6f);
    }
}

// The delay once stopped a little off its target, and the right side stayed dull.
TEST(StereoWidth, ArrivesAtAWholeDelay) {
    for (const float rate : {44100.0f, 192000.0f}) {
        auto width = makeEffect("StereoWidth", {}, rate);
        width.set("Delay", 1.0f);
        width.renderSilence(size_t(rate) * 2);
        const Stereo input = noiseSignal(4096);
        const Stereo output = width.render(input);
        const auto delay = size_t(0.008f * rate);
        for (size_t i = delay; i < 4096; ++i)
            ASSERT_NEAR(output.right[i], input.right[i - delay], 1e-5f) << rate;
    }
}
