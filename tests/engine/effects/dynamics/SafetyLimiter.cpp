#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(SafetyLimiter, ActsOnOverloadsOnly) {
    auto limiter = makeEffect("SafetyLimiter");
    const Stereo quiet = noiseSignal(4096, 0.98f);
    EXPECT_EQ(limiter.render(quiet).left, quiet.left);
    const Stereo output = limiter.render(noiseSignal(44100, 8.0f));
    EXPECT_LE(peakOf(output.left), 1.0f);
    EXPECT_LE(peakOf(output.right), 1.0f);
}

TEST(SafetyLimiter, StartsToFallBeforeAPeak) {
    auto limiter = makeEffect("SafetyLimiter");
    Stereo input(512, 0.5f);
    input.right[300] = 4.0f;
    const Stereo output = limiter.render(input);
    EXPECT_EQ(output.right[0], 0.5f);
    EXPECT_LT(output.right[290], 0.2f);
    EXPECT_EQ(output.right[300], 1.0f);
}
