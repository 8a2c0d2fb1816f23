#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/EffectHarness.h"

TEST(PitchShift, MovesTheLeftSideByItsInterval) {
    for (const float semitones : {-12.0f, -4.0f, 0.0f, 0.5f, 7.0f, 12.0f}) {
        auto shift = makeEffect("PitchShift", {{"Shift", semitones / 24.0f + 0.5f}});
        Stereo input = sineWave(500.0, 44100);
        input.right = noiseSignal(44100).right;
        const Stereo output = shift.render(input);
        const double pitch = pitchOf(std::span(output.left).subspan(22050));
        EXPECT_NEAR(12.0 * std::log2(pitch / 500.0), semitones, 0.05);
        EXPECT_EQ(output.left, output.right);
    }
}
