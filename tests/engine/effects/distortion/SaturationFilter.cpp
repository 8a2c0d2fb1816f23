#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

TEST(SaturationFilter, KeepsItsCutoffAtEverySampleRate) {
    for (const float character : {0.0f, 1.0f}) {
        auto filter = makeEffect("SaturationFilter", {{"FilterType", character}, {"CutoffFrequency", 0.5f}});
        const double atOldRate = gainInDb(filter, 2000.0, 0.01f);
        filter.context.setSampleRate(88200.0f);
        filter->prepare(&filter.context);
        EXPECT_NEAR(gainInDb(filter, 2000.0, 0.01f), atOldRate, 1.0);
    }
}

TEST(SaturationFilter, SwitchesItsModesBehindAFade) {
    auto filter = makeEffect("SaturationFilter");
    filter.render(sineWave(200.0, 22050));
    for (const char* key : {"FilterType", "FilterAlgorithm", "DistortionMode"}) {
        filter.set(key, 0.4f + 0.6f * float(key[0] == 'F'));
        const auto output = filter.render(sineWave(200.0, 22050)).left;
        EXPECT_LT(steepestStepOf(output), 0.05f) << key;
    }
}

TEST(SaturationFilter, FiltersFrameByFrameToo) {
    auto filter = makeEffect("SaturationFilter");
    const auto peakAt = [&](float cutoff) {
        filter.set("CutoffFrequency", cutoff);
        Stereo sound = sineWave(2000.0, 22050, 0.1f);
        for (size_t frame = 0; frame < sound.size(); ++frame) {
            float* channels[] = {&sound.left[frame], &sound.right[frame]};
            filter->processFrame(channels, channels);
        }
        EXPECT_EQ(sound.left, sound.right);
        return peakOf(std::span(sound.left).last(1000));
    };
    EXPECT_LT(peakAt(0.2f), 0.1f * peakAt(1.0f));
}
