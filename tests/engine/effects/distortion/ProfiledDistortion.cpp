#include <gtest/gtest.h>

#include <cmath>

#include "engine/effects/distortion/DistortionTubeStage.h"
#include "tests/support/EffectHarness.h"

TEST(ProfiledDistortion, AtDepthZeroNothingChanges) {
    auto distortion = makeEffect("ProfiledDistortion");
    const Stereo input = noiseSignal(44100);
    EXPECT_EQ(distortion.render(input).left, input.left);
}

TEST(ProfiledDistortion, EveryModelDistortsAndRestsInSilence) {
    for (int model = 0; model < 9; ++model) {
        const float value = float(model) / 8.0f;
        auto distortion = makeEffect("ProfiledDistortion", {{"DistMasterDrive", 1.0f}, {"DistModel", value}});
        const std::string name = distortion.text("DistModel");
        EXPECT_LT(peakOf(distortion.renderSilence(44100).left), 1e-4f) << name;

        const auto output = distortion.render(sineWave(1500.0, 44100, 0.5f)).left;
        double overtones = 0.0;
        for (int n = 2; n < 8; ++n) overtones += std::pow(amplitudeAt(output, 1500.0 * n), 2);
        EXPECT_GT(std::sqrt(overtones), 0.01 * amplitudeAt(output, 1500.0)) << name;
        EXPECT_GT(rmsOf(output), 0.02f) << name;
        EXPECT_LT(peakOf(output), 2.0f) << name;
    }
}

TEST(ProfiledDistortion, ANewModelFadesIn) {
    auto distortion = makeEffect("ProfiledDistortion", {{"DistMasterDrive", 0.5f}});
    distortion.render(sineWave(100.0, 44100));
    for (int model = 1; model < 9; ++model) {
        distortion.set("DistModel", float(model) / 8.0f);
        const Stereo input = sineWave(100.0, 44100);
        const Stereo output = distortion.render(input);
        for (size_t i = 8800; i < 8840; ++i)  // at the turn only the input is output
            ASSERT_NEAR(output.left[i], input.left[i], 0.002f) << distortion.text("DistModel");
    }
}

TEST(ProfiledDistortion, TheWavefolderFoldsThroughZero) {
    Zel::H3M::DistortionTubeStage stage;
    stage.mode = Zel::H3M::DistortionTubeStage::Sine;
    stage.drive = 0.2f;  // a gain of 10.6
    stage.updateStageGains(1.0f);
    stage.snapGains();
    float samples[] = {3.0f / 10.6f, -3.0f / 10.6f};  // three quarters of a cycle
    stage.shape(samples, 1.0f, false);
    EXPECT_NEAR(samples[0], -1.0f / 10.6f, 1e-3f);
    EXPECT_NEAR(samples[1], 1.0f / 10.6f, 1e-3f);
}

TEST(ProfiledDistortion, ItsBiasesStayWhileSoundPassesAtDepthZero) {
    EffectOnBench distortion("ProfiledDistortion", {}, 44100.0f, 64);
    distortion.render(sineWave(200.0, 20 * 44100));
    distortion.set("DistMasterDrive", 0.7f);
    distortion.render(sineWave(200.0, 2 * 44100));
    const auto output = distortion.render(sineWave(200.0, 44100)).left;
    EXPECT_LT(amplitudeAt(output, 400.0), 1e-3 * amplitudeAt(output, 200.0)) << distortion.text("DistModel");
}
