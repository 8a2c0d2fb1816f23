#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

TEST(TubeDrive, RestsInSilence) {
    auto tube = makeEffect("TubeDrive");
    EXPECT_LT(peakOf(tube.renderSilence(4096).left), 1e-6f);
}

TEST(TubeDrive, HasACeiling) {
    auto tube = makeEffect("TubeDrive", {{"Saturation", 0.0f}});
    EXPECT_LT(peakOf(tube.render(sineWave(1000.0, 22050, 1000.0f)).left), 1.0f);
}

TEST(TubeDrive, StaysAsLoudAsItIsWhileTheHeadroomJumps) {
    auto tube = makeEffect("TubeDrive", {{"Headroom", 0.0f}});
    const float usual = peakOf(tube.render(sineWave(110.0, 44100)).left);
    tube.set("Headroom", 1.0f);
    EXPECT_LT(peakOf(tube.render(sineWave(110.0, 44100)).left), 2.0f * usual);
}
