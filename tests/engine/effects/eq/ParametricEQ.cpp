#include "engine/effects/eq/ParametricEQ.h"

#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(ParametricEQ, LeavesTheSoundAloneByDefault) {
    auto eq = makeEffect("ParametricEQ");
    const Stereo input = noiseSignal(4096);
    EXPECT_EQ(eq.render(input).right, input.right);
}

TEST(ParametricEQ, GivesGainAndQOfABellAnotherRange) {
    auto eq = makeEffect("ParametricEQ", {{"LowGain", 0.75f}, {"LowFreq", 0.0f}});
    EXPECT_EQ(eq.text("LowGain"), "+6.0 dB");
    EXPECT_NEAR(gainInDb(eq, 5.0), 6.2, 0.1);
    eq.set("LowType", 1.0f);
    EXPECT_EQ(eq.text("LowGain"), "+9.0 dB");
    EXPECT_EQ(eq.get("LowGain"), 0.75f);
    EXPECT_NEAR(gainInDb(eq, 20.0), 9.0, 0.1);
    EXPECT_EQ(makeEffect("ParametricEQ").text("LowGain"), "0.0 dB") << "each equaliser has its own range";
}

TEST(ParametricEQ, CutsWithFourSlopes) {
    for (int step = 0; step < 4; ++step) {
        auto eq = makeEffect("ParametricEQ",
                             {{"LowCutIn", 1.0f}, {"LowCutFreq", 0.5f}, {"LowCutType", float(step) / 3.0f}});
        EXPECT_NEAR(gainInDb(eq, 50.0) - gainInDb(eq, 25.0), 6.0 * (step + 1), 0.2);
        EXPECT_NEAR(gainInDb(eq, 400.0), -3.0, 1.0);
    }
}

// Two changes in a row are heard one after the other, in about 20 ms each, and without a step.
TEST(ParametricEQ, RampsToNewSettings) {
    auto eq = makeEffect("ParametricEQ");
    const Stereo level(512, 0.5f);
    eq.set("Gain", 1.0f);
    eq.render(level);
    std::vector<float> rendered;
    for (int block = 0; block < 5; ++block) {
        if (block == 1) eq.set("Gain", 0.5f);
        const Stereo output = eq.render(level);
        rendered.insert(rendered.end(), output.left.begin(), output.left.end());
    }
    EXPECT_NEAR(rendered[900], 5.0f, 0.05f);
    EXPECT_NEAR(rendered.back(), 0.5f, 0.05f);
    for (size_t i = 1; i < rendered.size(); ++i)
        ASSERT_LT(std::fabs(rendered[i] - rendered[i - 1]), 0.02f) << i;
}

TEST(ParametricEQ, DrawsTheResponseThatItHas) {
    for (const char* type : {"ParametricEQ", "SurroundParametricEQ"}) {
        auto eq = makeEffect(
            type, {{"HighMidGain", 1.0f}, {"HighCutIn", 1.0f}, {"HighCutFreq", 0.8f}, {"Gain", 1.0f}});
        int32_t size = 0;
        const auto* curve = static_cast<const float*>(eq->getProperty(27, &size));
        ASSERT_EQ(size, 2044);
        for (const int point : {100, 250, 341}) {
            const double hz = 20.0 * std::pow(1000.0, point / 511.0);
            EXPECT_NEAR(curve[point] + 20.0, gainInDb(eq, hz, 0.01f), 0.3) << type << " " << hz;
        }
        const int32_t tooMany = 513;
        EXPECT_FALSE(eq->setProperty(26, &tooMany, 4));
    }
}

TEST(ParametricEQ, WorksOnTheOutputsWithThreeBands) {
    auto eq = makeEffect("ParametricEQ", {{"LowMidGain", 1.0f}, {"LowMidFreq", 1.0f}, {"Gain", 1.0f}});
    EXPECT_TRUE(eq->setProperty(1089, nullptr, 0));
    EXPECT_EQ(eq.text("LowMidFreq"), "16.0 kHz");
    eq.renderSilence(4096);
    EXPECT_NEAR(gainInDb(eq, 16000.0), 18.0, 0.1);
    EXPECT_EQ(makeEffect("ParametricEQ", {{"LowMidFreq", 1.0f}}).text("LowMidFreq"), "8.00 kHz");
}

TEST(SurroundParametricEQ, TreatsFiveChannelsAlike) {
    EffectOnBench eq("SurroundParametricEQ", {{"LowGain", 1.0f}, {"Gain", 0.25f}});
    const Stereo noise = noiseSignal(512);
    std::vector<std::vector<float>> channels(6, noise.left);
    float* buffers[8];
    for (size_t i = 0; i < 6; ++i) buffers[i] = channels[i].data();
    int32_t flags = 0;
    eq->process(buffers, buffers, 512, &flags, 0);
    EXPECT_NE(channels[0], noise.left);
    for (size_t i = 1; i < 5; ++i) EXPECT_EQ(channels[i], channels[0]);
    EXPECT_EQ(channels[5], noise.left);
}

TEST(ParametricEQ, MetersStartWithTheirFirstReading) {
    auto eq = makeEffect("ParametricEQ");
    eq.render(sineWave(1000.0, 512, 0.5f));
    EXPECT_EQ(eq.meter(Zel::H3M::code("omtl")), 0.0f);
    eq.render(sineWave(1000.0, 512, 0.5f));
    EXPECT_NEAR(eq.meter(Zel::H3M::code("omtr")), 0.8f, 0.001f);
}
