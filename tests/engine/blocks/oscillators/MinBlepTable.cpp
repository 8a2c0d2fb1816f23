#include "engine/blocks/oscillators/MinBlepTable.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Zel::H3M;

TEST(MinBlepTable, RisesEarlyOvershootsAndEndsAt1) {
    EXPECT_TRUE(makeMinBlepText().starts_with(
        "0.9 % corner\n 64.0 % oversampling\n 22.0 % nzc\n 3091.0 % size\n 0.0011"));
    const std::vector<float>& step = minBlepTableQZ.values;
    ASSERT_EQ(step.size(), 3091u);
    EXPECT_EQ(std::ranges::find_if(step, [](float x) { return x >= 1.0f; }) - step.begin(), 150);
    EXPECT_EQ(std::ranges::max_element(step) - step.begin(), 189);
    EXPECT_NEAR(step[189], 1.1976f, 2e-4f);
    EXPECT_EQ(minBlepTable.values.back(), 1 << 25);
    EXPECT_EQ(minBlepTable.twiceZeroCrossings, int64_t(44) << 29);
}
