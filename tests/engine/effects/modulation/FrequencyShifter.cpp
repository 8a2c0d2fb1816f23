#include <gtest/gtest.h>

#include "engine/parameters/kxParameterType.h"
#include "tests/support/EffectHarness.h"

namespace {

struct Shifted {
    double below, same, above;  // amplitudes at 900, 1000 and 1100 Hz
};

Shifted shiftBy100Hz(float mode, const std::vector<float> Stereo::* side = &Stereo::left) {
    auto shifter = makeEffect("FrequencyShifter", {{"Mode", mode}});
    shifter.set("Freq", shifter->getParameterInfo(1)->type->parseText("100", 0.0f));
    const Stereo output = shifter.render(sineWave(1000.0, 44100, 0.5f));
    const std::span settled = std::span(output.*side).subspan(22050);
    return {amplitudeAt(settled, 900.0), amplitudeAt(settled, 1000.0), amplitudeAt(settled, 1100.0)};
}

}  // namespace

TEST(FrequencyShifter, MovesATone) {
    const Shifted up = shiftBy100Hz(0.0f), down = shiftBy100Hz(0.33f), both = shiftBy100Hz(0.67f);
    EXPECT_NEAR(up.above, 0.5, 0.01);
    EXPECT_LT(up.below + up.same, 0.005);
    EXPECT_NEAR(down.below, 0.5, 0.01);
    EXPECT_LT(down.above + down.same, 0.005);
    EXPECT_NEAR(both.below, 0.5, 0.01);
    EXPECT_NEAR(both.above, 0.5, 0.01);
    EXPECT_LT(shiftBy100Hz(1.0f).above, 0.005);
    EXPECT_NEAR(shiftBy100Hz(1.0f, &Stereo::right).above, 0.5, 0.01);
}

TEST(FrequencyShifter, FadesFromOneModeToAnother) {
    auto shifter = makeEffect("FrequencyShifter", {{"Feedback", 1.0f}});
    shifter.render(sineWave(200.0, 22050));
    shifter.set("Mode", 0.67f);
    const Stereo output = shifter.render(sineWave(200.0, 22050));
    EXPECT_LT(steepestStepOf(output.left), 0.1f);
}
