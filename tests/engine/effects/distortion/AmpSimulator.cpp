#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

TEST(AmpSimulator, RestsInSilence) {
    auto amp = makeEffect("AmpSimulator");
    EXPECT_LT(peakOf(amp.renderSilence(22050).left), 1e-4f);
}

TEST(AmpSimulator, ACabinetBringsItsDetails) {
    auto amp = makeEffect("AmpSimulator");
    amp.set("CabModel", 0.4f);
    EXPECT_EQ(amp.text("CabModel"), "2x10\" ");
    EXPECT_FLOAT_EQ(amp.get("LowF"), 0.242f);
    EXPECT_FLOAT_EQ(amp.get("Comb2"), 0.818f);
    EXPECT_FLOAT_EQ(amp.get("HighQ"), 0.303f);
}

TEST(AmpSimulator, TurningTheDriveDownDoesNotBurst) {
    auto amp = makeEffect("AmpSimulator", {{"Drive", 1.0f}});
    amp.render(sineWave(220.0, 22050, 0.5f));
    amp.set("Drive", 0.0f);
    EXPECT_LT(peakOf(amp.render(sineWave(220.0, 22050, 0.5f)).left), 1.0f);
}

TEST(AmpSimulator, MonoPlaysTheLeftInputOnBothSides) {
    auto amp = makeEffect("AmpSimulator", {{"Stereo", 0.0f}});
    const Stereo output = amp.render(noiseSignal(4096));
    EXPECT_GT(rmsOf(output.left), 0.001f);
    EXPECT_EQ(output.left, output.right);
}
