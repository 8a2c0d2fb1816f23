#include <gtest/gtest.h>

#include <cmath>

#include "engine/blocks/maths/Tables.h"

using namespace Zel::H3M;

TEST(Tables, HoldOnePeriodOfAnInvertedSine) {
    EXPECT_EQ(polySineTable[0], 0.0f);
    EXPECT_FLOAT_EQ(polySineTable[2500], -1.0f);
    EXPECT_NEAR(lookupSine(-0.25f), 1.0f, 1e-4f);
    EXPECT_NEAR(analogSineLookup(3.25f), -1.0f, 1e-4f);
}

TEST(Tables, HoldSinesAndSemitones) {
    EXPECT_NEAR(sineAt(7.25f), 1.0f, 1e-6f);
    EXPECT_NEAR(sineAt(0.6f), std::sin(2.0 * M_PI * 0.6), 1e-5);
    EXPECT_NEAR(sineAt(0xC0000000u), -1.0f, 1e-6f);
    EXPECT_FLOAT_EQ(semitoneRatio(-12.0f), 0.5f);
    EXPECT_NEAR(semitoneRatio(7.5f), std::exp2(7.5 / 12.0), 1e-6);
}
