#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(HighpassFilter, IsOpenByDefault) {
    auto filter = makeEffect("HighpassFilter");
    EXPECT_EQ(filter.text("Cutoff"), "0 Hz");
    expectWindow(filter.render(impulse(4)).left, {0.95f, 0.095f, -0.0855f, 0.07695f});
    EXPECT_NEAR(gainInDb(filter, 20.0), 0.0, 0.01);
}

TEST(HighpassFilter, TakesTheLowsAway) {
    auto filter = makeEffect("HighpassFilter", {{"Cutoff", 1.0f}});
    EXPECT_NEAR(gainInDb(filter, 200.0) - gainInDb(filter, 100.0), 12.0, 1.0);
    EXPECT_NEAR(gainInDb(filter, 8000.0), 0.0, 1.0);
}

// Moved all the way at once, it arrives within some tenths of a second.
TEST(HighpassFilter, MovesSmoothlyToItsCutoff) {
    auto filter = makeEffect("HighpassFilter");
    filter.set("Cutoff", 1.0f);
    const Stereo output = filter.render(sineWave(100.0, 44100, 0.5f));
    EXPECT_GT(peakOf(std::span(output.left).first(441)), 0.4f);
    EXPECT_LT(peakOf(std::span(output.left).last(4410)), 0.05f);
}
