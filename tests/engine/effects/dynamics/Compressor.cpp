#include "engine/effects/dynamics/Compressor.h"

#include <gtest/gtest.h>

#include "engine/parameters/kxParameterType.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(Compressor, TurnsLoudSoundDownAndLeavesQuietSoundAlone) {
    const struct {
        float ratio, level, gain;
    } cases[] = {{0.505f, 1.0f, 0.31256f}, {0.505f, 0.1f, 0.9999f}, {0.0f, 1.0f, 1.0f}};
    for (const auto& [ratio, level, gain] : cases) {
        auto compressor = makeEffect("Compressor", {{"Ratio", ratio}});
        EXPECT_NEAR(compressor.render(Stereo(44100 * 4, level)).right.back() / level, gain, 1e-4f);
    }
}

TEST(Compressor, RecoversWhileNothingPlays) {
    auto compressor = makeEffect("Compressor");
    compressor.render(Stereo(44100, 1.0f));
    EXPECT_LT(compressor.meter(code("metr")), 0.4f);
    while (!compressor.tailIsOver()) {
    }
    for (int block = 0; block < 200; ++block) compressor.tailIsOver();
    EXPECT_EQ(compressor.meter(code("metr")), 1.0f);
}

TEST(Compressor, SetsPunchAndAdaptWithTheMode) {
    auto compressor = makeEffect("Compressor");
    const struct {
        float mode;
        const char *punch, *adapt;
    } cases[] = {{0.0f, "0 %", "75 %"}, {0.5f, "40 %", "0 %"}, {1.0f, "10 %", "25 %"}};
    for (const auto& [mode, punch, adapt] : cases) {
        compressor.set("Mode", mode);
        EXPECT_EQ(compressor.text("Punch"), punch);
        EXPECT_EQ(compressor.text("Adapt"), adapt);
    }
}

TEST(Compressor, ReadsRatiosAsItShowsThem) {
    const auto* type = makeEffect("Compressor")->getParameterInfo(Compressor::Ratio)->type;
    const std::pair<const char*, const char*> cases[] = {{"4", "4.0:1"},    {"2.5:1", "2.5:1"},
                                                         {"50:1", "50:1"},  {"0.5", "1.0:1"},
                                                         {"1000", "100:1"}, {"x", "2.0:1"}};
    for (const auto& [typed, shown] : cases)
        EXPECT_EQ(type->formatValue(type->parseText(typed, 0.505f)).string(), shown) << typed;
}

TEST(Compressor, ReturnsItsCurve) {
    auto compressor = makeEffect("Compressor", {{"Ratio", 1.0f}});
    int32_t size = 0;
    const auto* curve = static_cast<const float*>(compressor->getProperty(code("KNEE"), &size));
    ASSERT_EQ(size, 17 * 4);
    EXPECT_EQ(curve[0], -18.0f);
    EXPECT_NEAR(curve[6], 0.0f, 0.01f);
    EXPECT_NEAR(curve[16], 0.0f, 1e-3f);
}

// As part of another effect.
TEST(Compressor, FollowsAKeySampleBySample) {
    H3ProcessContext context;
    Compressor compressor(nullptr, &context);
    compressor.prepare(&context);
    compressor.setOutputGain(2.0f);
    compressor.setParameter(Compressor::Output, 0.0f);
    float left = 0.0f, right = 0.0f;
    for (int i = 0; i < 44100 * 4; ++i) {
        left = right = 0.01f;
        compressor.processStereoSampleKeyed(left, right, 0.0f, 1.0f);
    }
    EXPECT_NEAR(left, 0.02f * 0.31256f, 1e-5f);
    EXPECT_NEAR(compressor.processSample(1.0f), 2.0f * 0.31256f, 1e-3f);
}
