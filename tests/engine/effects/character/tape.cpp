#include <gtest/gtest.h>

#include <algorithm>

#include "engine/effects/character/DoubleVibrato.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(TapeEffects, AtDepthZeroNothingChanges) {
    for (const char* type : {"DoubleVibrato", "VolumeMods"}) {
        auto effect = makeEffect(type);
        const Stereo input = noiseSignal(4096);
        const Stereo output = effect.render(input);
        EXPECT_TRUE(output.left == input.left && output.right == input.right) << type;
    }
}

TEST(DoubleVibrato, BendsThePitch) {
    auto vibrato = makeEffect("DoubleVibrato", {{"VibDepth", 0.5f}});
    const auto output = vibrato.render(sineWave(2000.0, 44100)).left;
    EXPECT_LT(amplitudeAt(output, 2000.0), 0.1);
    EXPECT_NEAR(rmsOf(output), 0.177f, 0.01f);
}

TEST(DoubleVibrato, SampleBySampleItSoundsAsInBlocks) {
    const EffectOnBench::Settings settings = {
        {"VibDepth", 0.5f}, {"VibDrift", 0.0f}, {"VibWowFluttBal", 0.5f}};
    auto inBlocks = makeEffect("DoubleVibrato", settings), bySample = makeEffect("DoubleVibrato", settings);
    const Stereo input = noiseSignal(22050);
    const Stereo output = inBlocks.render(input);
    auto& vibrato = dynamic_cast<DoubleVibrato&>(*bySample.operator->());
    for (size_t i = 0; i < input.size(); ++i) {
        float left = input.left[i], right = input.right[i];
        vibrato.processStereoSample(left, right);
        ASSERT_NEAR(left, output.left[i], 1e-3f);
        ASSERT_NEAR(right, output.right[i], 1e-3f);
    }
}

TEST(VolumeMods, DropsOutAndNeverGetsLouder) {
    auto tape = makeEffect("VolumeMods", {{"VolDepth", 0.6f}, {"VolDropOuts", 1.0f}});
    const auto output = tape.render(Stereo(4 * 44100, 0.5f)).left;
    EXPECT_LT(*std::min_element(output.begin(), output.end()), 0.05f);
    EXPECT_LT(peakOf(output), 0.501f);
    EXPECT_GT(peakOf(output), 0.45f);
}
