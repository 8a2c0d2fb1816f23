#include "engine/blocks/shapers/AntialiasedClipper.h"

#include <gtest/gtest.h>

using namespace Zel::H3M;

TEST(AntialiasedClipper, IsTheMeanOfTheClippedLineBetweenTwoInputs) {
    const struct {
        float before, now, expected;
    } cases[] = {
        {0.3f, 0.3f, 0.3f},      {2.0f, 2.0f, 1.0f},          {-2.0f, -2.0f, -1.0f},
        {0.0f, 2.0f, 0.75f},     {2.0f, 0.0f, 0.75f},         {0.2f, 0.4f, 0.3f},
        {-0.5f, 0.25f, -0.125f}, {2.0f, -2.0f, -1.0f / 3.0f},  // the part beyond the limit behind it doesn't
                                                               // count
    };
    for (const auto& test : cases) {
        AntialiasedClipper clipper;
        clipper.setup(1.0f, test.before);
        EXPECT_FLOAT_EQ(clipper.process(test.now), test.expected) << test.before << " to " << test.now;
    }
}
