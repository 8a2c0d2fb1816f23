#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(SoftClipper, FollowsItsCurves) {
    const struct {
        float curve, drive, in, out;
    } cases[] = {
        {0.0f, 0.5f, 0.5f, std::tanh(1.0f)}, {0.0f, 0.25f, 0.001f, 0.001f},
        {0.5f, 0.5f, 0.5f, 0.70711f},        {0.5f, 0.5f, 2.0f, 1.0f},
        {1.0f, 0.5f, 0.5f, 0.75f},           {1.0f, 0.75f, 0.05f, 0.75f},
    };
    for (const auto& [curve, drive, in, out] : cases) {
        auto clipper = makeEffect("SoftClipper", {{"Curve", curve}, {"Drive", drive}});
        EXPECT_NEAR(clipper.render(Stereo(512, in)).left.back(), out, 1e-4f)
            << curve << " " << drive << " " << in;
    }
}

// Where the wave crosses zero, the average of the curve is a quotient of differences that nearly vanish.
TEST(SoftClipper, StaysSmoothWithAntialiasingAndLinkedSides) {
    for (const float curve : {0.0f, 0.5f, 1.0f}) {
        auto clipper = makeEffect("SoftClipper", {{"Curve", curve}, {"ADAA", 1.0f}, {"StereoLink", 1.0f}});
        Stereo input = sineWave(441.0, 44100, 0.5f);
        for (size_t i = 0; i < input.size(); ++i) input.right[i] = 0.5f;
        const Stereo output = clipper.render(input);
        const double expected = output.right[30000];
        for (size_t i = 4410; i < output.size(); ++i)
            ASSERT_NEAR(output.right[i], expected, 0.005) << curve << i;
    }
}

TEST(SoftClipper, ReducesAliasing) {
    const auto alias = [](float antialiasing) {  // the ninth harmonic of 7 kHz aliases to 18.9 kHz
        auto clipper = makeEffect("SoftClipper", {{"Drive", 0.9f}, {"ADAA", antialiasing}});
        return amplitudeAt(clipper.render(sineWave(5000.0, 44100, 0.9f)).left, 900.0);
    };
    EXPECT_LT(alias(1.0f), alias(0.0f) * 0.3);
}

TEST(SoftClipper, NeverExceedsFullScale) {
    auto clipper = makeEffect("SoftClipper", {{"Drive", 1.0f}, {"ADAA", 1.0f}, {"TruePeakLim", 1.0f}});
    EXPECT_LT(peakOf(clipper.render(noiseSignal(44100, 1.0f)).left), 1.01f);
}
