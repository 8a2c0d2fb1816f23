#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(QuarlMKII, WithEverythingOffTheSoundPasses) {
    auto chain = makeEffect("QuarlMKII");
    const Stereo input = noiseSignal(4096), output = chain.render(input);
    for (size_t i = 0; i < input.size(); ++i) {
        ASSERT_NEAR(output.left[i], 0.9997f * input.left[i], 1e-5f);
        ASSERT_NEAR(output.right[i], 0.9997f * input.right[i], 1e-5f);
    }
    EXPECT_TRUE([&] {
        for (int block = 0; block < 30; ++block)
            if (chain.tailIsOver()) return true;
        return false;
    }());
}

TEST(QuarlMKII, ShowsItsEffectsInOneList) {
    auto chain = makeEffect("QuarlMKII");
    ASSERT_EQ(chain->getParameterCount(false), 64);
    constexpr struct {
        int32_t index;
        const char* key;
    } places[] = {{9, "GloablLP"},    {11, "VibDepth"}, {21, "DistMasterDrive"}, {28, "DigitalDepth"},
                  {39, "NoiseDepth"}, {52, "VolDepth"}, {61, "EQDepth"},         {63, "EQProfile"}};
    for (const auto& [index, key] : places) EXPECT_EQ(chain->findParameter(key, 0), index) << key;
    chain.set("EQProfile", 0.5f);
    EXPECT_EQ(chain->getParameter(63), 0.5f);
    EXPECT_EQ(chain->getParameterInfo(64), nullptr);
    EXPECT_EQ(chain.text("GlobalHP"), "Off ");
    EXPECT_EQ(chain.text("GloablLP"), "Off ");
}

TEST(QuarlMKII, TheIntensityTakesAllEffectsBack) {
    auto chain = makeEffect("QuarlMKII", {{"DistOn", 1},
                                          {"DistMasterDrive", 1},
                                          {"EQOn", 1},
                                          {"EQDepth", 1},
                                          {"EQProfile", 1},
                                          {"VibOn", 1},
                                          {"VibDepth", 1},
                                          {"GlobalDepth", 0}});
    EXPECT_NEAR(gainInDb(chain, 1000.0), 0.0, 0.1);
    chain.set("GlobalDepth", 1.0f);
    EXPECT_GT(std::fabs(gainInDb(chain, 1000.0)), 3.0);
}

// The last moves reverse before the fade ends.
TEST(QuarlMKII, SwitchingItsEffectsNeverClicks) {
    auto chain = makeEffect("QuarlMKII", {{"EQProfile", 0.5f}, {"EQDepth", 1.0f}});
    float step = 0.0f;
    size_t phase = 0;
    for (int block = 0; block < 200; ++block) {
        const int everyFew = block < 100 ? 20 : 2;
        if (block % everyFew == 0) chain.set("EQOn", float(block / everyFew % 2));
        Stereo sine(256);
        for (size_t i = 0; i < 256; ++i, ++phase)
            sine.left[i] = sine.right[i] =
                0.5f * float(std::sin(double(phase) * 2.0 * std::numbers::pi / 441.0));
        step = std::max(step, steepestStepOf(chain.render(sine).left));
    }
    EXPECT_LT(step, 0.02f);
}

TEST(QuarlMKII, ItsHighPassLeavesTonesClean) {
    auto chain = makeEffect("QuarlMKII", {{"GlobalHP", 0.07f}});  // 30 Hz
    chain.render(sineWave(55.0, 44100));
    const auto output = chain.render(sineWave(55.0, 44100)).left;
    const double tone = amplitudeAt(output, 55.0);
    EXPECT_NEAR(std::sqrt(2.0) * double(rmsOf(output)), tone, 1e-3 * tone);
}

TEST(QuarlMKII, ResetsItsEffectsButNotItsOwnSwitches) {
    auto chain = makeEffect("QuarlMKII"), fresh = makeEffect("QuarlMKII");
    for (int32_t index = 0; index < 64; ++index) chain.setParameter(index, 1.0f);
    chain->resetParametersToDefaults();
    EXPECT_EQ(chain.get("DistOn"), 1.0f);
    for (int32_t index = 16; index < 64; ++index)
        EXPECT_EQ(chain->getParameter(index), fresh->getParameter(index)) << index;
}
