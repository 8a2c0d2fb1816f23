#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(GraphicEQ, IsNearlyFlatInTheMiddle) {
    for (const float rate : {44100.0f, 48000.0f, 96000.0f, 192000.0f}) {
        auto eq = makeEffect("GraphicEQ", {}, rate);
        for (const double hz : {20.0, 40.0, 130.0, 1000.0, 3000.0, 8000.0, 12000.0, 19000.0})
            EXPECT_NEAR(gainInDb(eq, hz), 0.0, 2.5) << hz << " at " << rate;
    }
    for (const float rate : {8000.0f, 16000.0f}) {  // of headsets
        auto eq = makeEffect("GraphicEQ", {}, rate);
        for (const double hz : {40.0, 130.0, 500.0, 1000.0, 2000.0})
            EXPECT_NEAR(gainInDb(eq, hz), 0.0, 2.5) << hz << " at " << rate;
    }
}

// Blocks shorter than the number of sliders once never moved the low ones.
TEST(GraphicEQ, MovesEachSliderInBlocksOfAnySize) {
    for (const int32_t blockSize : {4, 512}) {
        EffectOnBench eq("GraphicEQ", {}, 44100.0f, blockSize);
        eq.set("Band63", 1.0f);
        eq.set("Band4k", 0.0f);
        eq.renderSilence(44100);
        EXPECT_NEAR(gainInDb(eq, 63.0), 12.0, 3.0) << blockSize;
        EXPECT_NEAR(gainInDb(eq, 4000.0), -12.0, 3.0) << blockSize;
        EXPECT_NEAR(gainInDb(eq, 500.0), 0.0, 2.0) << blockSize;
    }
}
