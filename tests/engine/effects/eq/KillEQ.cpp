#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

TEST(KillEQ, PassesAndKillsItsBands) {
    const std::pair<const char*, double> bands[] = {{"Low", 40.0}, {"Mid", 640.0}, {"High", 12000.0}};
    for (const auto& [band, hz] : bands) {
        auto eq = makeEffect("KillEQ");
        EXPECT_NEAR(gainInDb(eq, hz), 0.0, 0.3) << band;
        eq.set(band, 1.0f);
        eq.renderSilence(8192);
        for (const auto& [other, otherHz] : bands) {
            if (other == band)
                EXPECT_LT(gainInDb(eq, otherHz), -30.0) << band;
            else
                EXPECT_NEAR(gainInDb(eq, otherHz), 0.0, 0.5) << band << " takes away " << other;
        }
    }
}

TEST(KillEQ, MovesBothSplitsWithTheOffset) {
    // 200 Hz to 3.2 kHz.
    auto eq = makeEffect("KillEQ", {{"High", 1.0f}, {"Mid", 1.0f}, {"FreqOffset", 0.75f}});
    EXPECT_NEAR(gainInDb(eq, 3200.0), -3.0, 1.0);
    EXPECT_LT(gainInDb(eq, 15000.0), -30.0);
}

// Crossovers that jumped from one end to the other once put out a burst 60 dB above the sound.
TEST(KillEQ, StaysQuietWhileTheOffsetJumps) {
    auto eq = makeEffect("KillEQ");
    for (int jump = 0; jump < 200; ++jump) {
        eq.set("FreqOffset", float(jump % 2));
        ASSERT_LT(peakOf(eq.render(noiseSignal(300 + size_t(jump) * 7)).left), 1.5f) << jump;
    }
}
