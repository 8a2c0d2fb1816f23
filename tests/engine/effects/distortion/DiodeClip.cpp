#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

TEST(DiodeClip, MakesSquaresAsLoudAsTheSound) {
    for (const float rate : {44100.0f, 96000.0f}) {
        auto fuzz =
            makeEffect("DiodeClip", {{"Solo", 1.0f}, {"OutHP", 0.0f}, {"OutLP", 1.0f}, {"Wide", 1.0f}}, rate);
        fuzz.render(sineWave(1000.0, size_t(rate), 0.1f, rate));
        const Stereo output = fuzz.render(sineWave(1000.0, size_t(rate), 0.1f, rate));
        const double wave = amplitudeAt(output.left, 1000.0, rate);
        EXPECT_NEAR(wave, 0.137, 0.01);
        EXPECT_NEAR(amplitudeAt(output.left, 3000.0, rate) / wave, 0.4, 0.1);
        EXPECT_LT(amplitudeAt(output.left, 2000.0, rate), 0.05 * wave);
        EXPECT_NEAR(amplitudeAt(output.right, 1000.0, rate), wave, 0.01 * wave);
        const double loud =
            amplitudeAt(fuzz.render(sineWave(1000.0, size_t(rate), 0.2f, rate)).left, 1000.0, rate);
        EXPECT_NEAR(loud / wave, 2.0, 0.1);
    }
}
