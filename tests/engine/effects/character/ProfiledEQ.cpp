#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

TEST(ProfiledEQ, NeutralChangesNothing) {
    auto timbre = makeEffect("ProfiledEQ", {{"EQDepth", 1.0f}, {"EQVary", 1.0f}});
    const Stereo input = noiseSignal(44100);
    EXPECT_EQ(timbre.render(input).left, input.left);
}

TEST(ProfiledEQ, APhoneHandsetHasOnlyTheMiddle) {
    auto timbre = makeEffect("ProfiledEQ", {{"EQDepth", 1.0f}, {"EQProfile", 18.0f / 31.0f}});
    EXPECT_EQ(timbre.text("EQProfile"), "Phone Handset ");
    const double middle = gainInDb(timbre, 1800.0);
    EXPECT_LT(gainInDb(timbre, 150.0), middle - 30.0);
    EXPECT_LT(gainInDb(timbre, 12000.0), middle - 30.0);
}

TEST(ProfiledEQ, ANewProfileFadesIn) {
    auto timbre = makeEffect("ProfiledEQ", {{"EQDepth", 1.0f}, {"EQProfile", 1.0f}});
    timbre.render(sineWave(100.0, 22050));
    timbre.set("EQProfile", 0.2f);
    const auto output = timbre.render(sineWave(100.0, 22050)).left;
    EXPECT_LT(steepestStepOf(output), 0.03f);
}
