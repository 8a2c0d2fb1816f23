#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

TEST(VintageFilter, PassesWhatItsModeSays) {
    struct Slope {
        float mode;
        double passedHz, cutHz, difference;  // at least, in dB
    };
    for (const Slope& row :
         {Slope{0.0f, 200, 8000, 70}, Slope{0.5f, 200, 8000, 30}, Slope{0.75f, 632, 60, 25},
          Slope{0.75f, 632, 8000, 20}, Slope{1.0f, 8000, 60, 40}}) {
        auto filter = makeEffect("VintageFilter", {{"Mode", row.mode}});
        EXPECT_GT(gainInDb(filter, row.passedHz, 0.01f), gainInDb(filter, row.cutHz, 0.01f) + row.difference)
            << filter.text("Mode");
    }
}

TEST(VintageFilter, SelfOscillatesAtFullResonance) {
    auto filter = makeEffect("VintageFilter", {{"Resonance", 1.0f}});
    filter.renderSilence(3 * 44100);
    EXPECT_GT(peakOf(filter.renderSilence(4410).left), 0.05f);
    EXPECT_FALSE(filter.tailIsOver());
}

TEST(VintageFilter, OpensWithTheLoudnessOfTheSound) {
    auto filter = makeEffect("VintageFilter", {{"EnvDepth", 0.8f}, {"Cutoff", 0.3f}});
    EXPECT_GT(gainInDb(filter, 1500.0, 0.5f), gainInDb(filter, 1500.0, 0.005f) + 12.0);
}

TEST(VintageFilter, ChangesItsModeWithoutAClick) {
    auto filter = makeEffect("VintageFilter");
    filter.render(sineWave(200.0, 22050));
    for (const float mode : {1.0f, 0.0f}) {
        filter.set("Mode", mode);
        const Stereo output = filter.render(sineWave(200.0, 44100));
        EXPECT_LT(steepestStepOf(output.left), 0.05f);
    }
}
