#include "engine/blocks/modulators/GrooveOffset.h"

#include <gtest/gtest.h>

using namespace Zel::H3M;

TEST(GrooveOffset, InterpolatesBetweenSixteenths) {
    float offsets[16];
    for (int i = 0; i < 16; ++i) offsets[i] = 100.0f + float(i * i);
    GrooveOffset groove;
    groove.setGroove(offsets);
    groove.setGroove(nullptr);
    const struct {
        double barLength, position, offset;
    } cases[] = {
        {4, 0.25, 101},
        {4, 4.25, 101},
        {4, 3.9375, 325 - 0.75 * 225},  // toward the first of the next bar
        {3, 2.9, 221 + 0.6 * 23},
        {3, 3.25, 101},
        {5, 4.25, 101},                // bars of more than 16 sixteenths start over
        {4, -0.125, 325 - 0.5 * 225},  // pre-roll
        {3, -0.25, 221},
        {0, 7, 100},  // a meter that no host should send
    };
    for (const auto& [barLength, position, offset] : cases) {
        groove.setBarLength(barLength);
        EXPECT_NEAR(groove.getOffset(position), offset, 1e-4) << barLength << " " << position;
    }
}
