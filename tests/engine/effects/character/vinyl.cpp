#include <gtest/gtest.h>

#include "engine/core/Noise.h"
#include "tests/support/EffectHarness.h"

TEST(Vinyl, ItsNoiseOutlastsTheSoundAndThenFades) {
    auto vinyl = makeEffect("Vinyl", {{"Hold", 0.667f}});  // 1 s, and 1 s to fade
    EXPECT_EQ(rmsOf(vinyl.renderSilence(22050).left), 0.0f);
    vinyl.render(sineWave(440.0, 4096));
    EXPECT_GT(rmsOf(vinyl.renderSilence(22050).left), 1e-4f);
    EXPECT_FALSE(vinyl.tailIsOver());
    vinyl.renderSilence(6 * 44100);
    while (!vinyl.tailIsOver()) {
    }
    EXPECT_LT(peakOf(vinyl.renderSilence(4096).left), 1e-3f);
}

TEST(Vinyl, WithoutDriveAndNoiseNothingChanges) {
    auto vinyl = makeEffect("Vinyl", {{"Noise", 0.0f}});
    const Stereo input = noiseSignal(4096);
    EXPECT_EQ(vinyl.render(input).left, input.left);
}

TEST(VinylNoise, ComesWithTheSound) {
    auto noise = makeEffect("VinylNoise", {{"NoiseDepth", 1.0f}});
    noise.renderSilence(4 * 44100);  // the rumble of the start fades
    const float quiet = rmsOf(noise.renderSilence(22050).left);
    const Stereo sound = sineWave(440.0, 44100, 0.5f);
    auto output = noise.render(sound).left;
    for (size_t i = 0; i < output.size(); ++i) output[i] -= sound.left[i];
    EXPECT_GT(rmsOf(output), 1e-3f);
    EXPECT_LT(quiet, 0.1f * rmsOf(output));
}

TEST(VinylNoise, AtDepthZeroNothingChanges) {
    auto noise = makeEffect("VinylNoise");
    const Stereo input = noiseSignal(44100);
    EXPECT_EQ(noise.render(input).left, input.left);
}

TEST(VinylNoise, ItsLongestReleaseIsEndless) {
    auto noise = makeEffect("VinylNoise", {{"NoiseRelease", 1.0f}});
    EXPECT_EQ(noise.text("NoiseRelease"), "Inf ");
}

TEST(VinylNoise, ClicksFollowTheirLevelAtOnce) {
    const auto playFrom = [](float level) {
        Zel::H3M::setWhiteNoiseState(1);
        auto noise = makeEffect("VinylNoise",
                                {{"NoiseDepth", 1.0f}, {"NoiseCrackleRate", 1.0f}, {"NoiseClickVol", 0.0f}});
        noise.render(sineWave(440.0, 512));
        noise.set("NoiseClickVol", level);
        noise.render(sineWave(440.0, 512));
        return noise.render(sineWave(440.0, 13000)).left;  // ends before the next random rate
    };
    EXPECT_NE(playFrom(1.0f), playFrom(0.0f));
}
