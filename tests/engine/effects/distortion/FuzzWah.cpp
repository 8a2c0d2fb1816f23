#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

TEST(FuzzWah, WithBothPedalsOffNothingChanges) {
    auto pedals = makeEffect("FuzzWah", {{"Wah", 0.0f}});
    const Stereo input = noiseSignal(4096);
    const Stereo output = pedals.render(input);
    EXPECT_TRUE(output.left == input.left && output.right == input.right);
}

TEST(FuzzWah, TheWahStressesWhereThePedalStands) {
    auto pedals = makeEffect("FuzzWah");
    const double there = gainInDb(pedals, 939.0);
    EXPECT_GT(there, gainInDb(pedals, 500.0) + 6.0);
    EXPECT_GT(there, gainInDb(pedals, 1800.0) + 6.0);
}

TEST(FuzzWah, TheSameBeatSoundsTheSame) {
    const auto playFrom = [](double beat) {
        auto pedals = makeEffect("FuzzWah", {{"ModDepth", 0.9f}});
        pedals.context.position = beat;
        return pedals.render(noiseSignal(8192)).left;
    };
    const auto first = playFrom(0.5), later = playFrom(64.5), preRoll = playFrom(-7.5);
    EXPECT_NE(first, playFrom(0.6));
    for (size_t i = 0; i < first.size(); ++i) {
        ASSERT_NEAR(first[i], later[i], 1e-3f);
        ASSERT_NEAR(first[i], preRoll[i], 1e-3f);
    }
}

TEST(FuzzWah, ItsRateIsANoteValueOrAShare) {
    auto pedals = makeEffect("FuzzWah");
    EXPECT_EQ(pedals.text("ModRate"), "4T ");
    EXPECT_TRUE(pedals->setProperty(Zel::H3M::code("PTCC"), nullptr, 0));
    EXPECT_EQ(pedals.text("ModRate"), "75 %");
}
