#include "engine/blocks/maths/Noise4.h"

#include <gtest/gtest.h>

using namespace Zel::H3M;

TEST(Noise4, ContinuesTheScalarSequenceFromLaneZeroOn) {
    setWhiteNoiseState(7);
    const Float4 bipolar = whiteNoise4(), unipolar = whiteNoiseUnipolar4();
    setWhiteNoiseState(7);
    for (int lane = 0; lane < 4; ++lane) EXPECT_EQ(bipolar[lane], whiteNoise());
    for (int lane = 0; lane < 4; ++lane) EXPECT_EQ(unipolar[lane], whiteNoiseUnipolar());
}
