#include <gtest/gtest.h>

#include "engine/blocks/shapers/QuadraticShaper.h"
#include "engine/blocks/shapers/SoftKneeClipper.h"

using namespace Zel::H3M;

TEST(SoftKneeClipper, SaturatesSmoothlyToItsLimit) {
    SoftKneeClipper clipper;
    clipper.setup(2.0f, 1.0f, 0.2f);
    EXPECT_FLOAT_EQ(clipper.process(0.4f), 0.8f);
    EXPECT_FLOAT_EQ(clipper.process(-0.8f), -0.8f);
    EXPECT_FLOAT_EQ(clipper.process(5.0f), 1.0f);
    EXPECT_FLOAT_EQ(clipper.process(-5.0f), -1.0f);
    float previous = clipper.process(-2.0f);
    for (float x = -2.0f; x < 2.0f; x += 0.001f) {
        const float y = clipper.process(x);
        EXPECT_GE(y, previous - 1e-6f);
        EXPECT_LE(y, previous + 0.0021f) << x;
        previous = y;
    }
}

TEST(QuadraticShaper, ShapesByItsAmount) {
    QuadraticShaper symmetric, asymmetric;
    symmetric.setup(1.5f, false);
    asymmetric.setup(1.5f, true);
    for (const float x : {-0.7f, 0.0f, 0.3f}) {
        EXPECT_NEAR(symmetric.process(x, 0.0f), x, 1e-6f);
        EXPECT_NEAR(asymmetric.process(x, 0.0f), x, 1e-6f);
        EXPECT_EQ(symmetric.process(-x, 0.3f), -symmetric.process(x, 0.3f));
        EXPECT_EQ(asymmetric.processSymmetric(x, 0.3f), symmetric.process(x, 0.3f));
    }
    EXPECT_NEAR(symmetric.process(0.8f, 0.3f), ((1 - 0.6f) + 0.6f * 1.2f) * 0.8f, 1e-4f);
    EXPECT_NEAR(asymmetric.process(0.0f, 0.5f), -1.177f * 0.25f / 1.5f, 1e-6f);
    EXPECT_EQ(symmetric.process(3.0f, 0.3f), 1.0f);
}
