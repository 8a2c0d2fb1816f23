#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(ThreeBandEQ, LeavesTheSoundAloneInTheMiddle) {
    auto eq = makeEffect("ThreeBandEQ");
    const Stereo input = noiseSignal(4096);
    EXPECT_EQ(eq.render(input).left, input.left);
}

TEST(ThreeBandEQ, RaisesAndLowersItsBands) {
    const struct {
        const char* gain;
        float value;
        double hz, decibels;
    } cases[] = {{"LowGain", 1.0f, 20.0, 15.0},     {"LowGain", 0.0f, 20.0, -15.0},
                 {"MidGain", 1.0f, 800.0, 14.98},   {"MidGain", 0.0f, 800.0, -15.0},
                 {"HighGain", 1.0f, 20000.0, 15.0}, {"HighGain", 0.0f, 20000.0, -15.0},
                 {"Output", 1.0f, 800.0, 20.0}};
    for (const auto& [gain, value, hz, decibels] : cases) {
        auto eq = makeEffect("ThreeBandEQ", {{gain, value}});
        EXPECT_NEAR(gainInDb(eq, hz, 0.01f), decibels, 1.0) << gain << " " << value;
    }
}

TEST(ThreeBandEQ, DrawsACurveOfUpTo512Points) {
    auto eq = makeEffect("ThreeBandEQ", {{"LowGain", 1.0f}, {"HighGain", 0.0f}, {"HighFreq", 0.0f}});
    int32_t size = 0;
    const auto* marks = static_cast<const int32_t*>(eq->getProperty(11, &size));
    ASSERT_EQ(size, 24);
    EXPECT_EQ(std::vector(marks, marks + 6), (std::vector{0, 289, 51, 494, 341, 511}));
    for (const int32_t points : {0, 513, 512}) EXPECT_EQ(eq->setProperty(9, &points, 4), points == 512);
    const auto* curve = static_cast<const float*>(eq->getProperty(10, &size));
    EXPECT_EQ(size, 2044);
    EXPECT_EQ(curve[0], 15.0f);
    EXPECT_EQ(curve[511], -15.0f);
}
