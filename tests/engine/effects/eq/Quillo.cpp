#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(Quillo, TurnsLowsAndHighs) {
    auto eq = makeEffect("Quillo");
    const Stereo input = noiseSignal(1024);
    EXPECT_EQ(eq.render(input).left, input.left);
    eq.set("QuilloLow", 0.0f);
    eq.set("QuilloHi", 1.0f);
    eq.renderSilence(4096);
    EXPECT_NEAR(gainInDb(eq, 10.0), -12.0, 0.2);
    EXPECT_NEAR(gainInDb(eq, 19000.0), 12.0, 0.2);

    const float lowest = 0.0f;  // 20 Hz
    EXPECT_TRUE(eq->setProperty(3, &lowest, sizeof lowest));
    EXPECT_TRUE(eq->setProperty(3, nullptr, 0));
    eq.renderSilence(4096);
    EXPECT_NEAR(gainInDb(eq, 100.0), 0.0, 1.0);
}
