#include <gtest/gtest.h>

#include <cmath>

#include "engine/blocks/modulators/SongTime.h"

using namespace Zel::H3M;

TEST(SongTime, NeverRunsBackwardsOrWithoutEnd) {
    H3ProcessContext context;
    context.position = -0.25;
    EXPECT_FLOAT_EQ(songPhase(context, 1.0), 0.75f);
    context.beatsPerBar = 0.0;
    EXPECT_DOUBLE_EQ(barPosition(context), 3.75);
    context.position = INFINITY;
    EXPECT_EQ(songPhase(context, 1.0), 0.0f);
    EXPECT_EQ(phaseBehind(-0.9f, 0.9f), 1.8f - 2.0f);
    EXPECT_EQ(lfoDivisions.at(1.0f), 4.0f);
    EXPECT_EQ(lfoDivisions.type.getStrings().size(), lfoDivisions.cyclesPerBeat.size());
    EXPECT_EQ(pulseDivisions.type.getStrings().size(), pulseDivisions.cyclesPerBeat.size());
}
