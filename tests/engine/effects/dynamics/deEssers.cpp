// DeEsser and DeEsserPro.
#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(DeEsser, HoldsTheHighsAtItsThreshold) {
    auto deEsser = makeEffect("DeEsser");  // -30 dB
    EXPECT_NEAR(gainInDb(deEsser, 10000.0, 0.316f), -20.0, 1.0);
    EXPECT_NEAR(gainInDb(deEsser, 10000.0, 0.01f), 0.0, 0.1);
    EXPECT_NEAR(gainInDb(deEsser, 200.0, 0.5f), 0.0, 0.1);
    deEsser.set("Pressure", 1.0f);
    EXPECT_NEAR(gainInDb(deEsser, 10000.0, 0.001f), 20.0, 0.1);
}

TEST(DeEsserPro, TurnsHissDownAsFarAsItsSuppression) {
    const struct {
        float suppression, amplitude;
        double gain;
    } cases[] = {{1.0f, 0.1f, -10.0}, {0.1875f, 0.9f, -9.0}, {0.0f, 0.9f, 0.0}, {1.0f, 0.01f, 0.0}};
    for (const auto& [suppression, amplitude, gain] : cases) {
        auto deEsser = makeEffect("DeEsserPro", {{"Suppression", suppression}, {"Rel", 1.0f}});
        EXPECT_NEAR(gainInDb(deEsser, 12000.0, amplitude), gain, 1.2) << suppression << " " << amplitude;
    }
}

TEST(DeEsserPro, LooksAhead5Milliseconds) {
    auto deEsser =
        makeEffect("DeEsserPro", {{"Suppression", 1.0f}, {"Threshold", 0.0f}, {"SupprFreq", 0.0f}});
    const Stereo input = sineWave(12000.0, 2048, 0.5f);
    const Stereo output = deEsser.render(input);
    EXPECT_EQ(peakOf(std::span(output.left).first(220)), 0.0f);
    EXPECT_LT(peakOf(output.left), 0.02f);
}
