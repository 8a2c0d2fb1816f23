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
