#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

namespace {

struct Range {
    float lowest, highest;
};

// Of the gain over some seconds, once it has settled.
Range gainRange(EffectOnBench& tremolo, size_t seconds = 8) {
    tremolo.render(Stereo(22050, 1.0f));
    const Stereo output = tremolo.render(Stereo(44100 * seconds, 1.0f));
    const auto [lowest, highest] = std::minmax_element(output.left.begin(), output.left.end());
    return {*lowest, *highest};
}

}  // namespace

TEST(VintageTremolo, SwingsAsDeepAsItSays) {
    auto square = makeEffect("VintageTremolo");
    const Range defaults = gainRange(square);
    EXPECT_NEAR(defaults.lowest, 0.355f, 0.003f);
    EXPECT_NEAR(defaults.highest, 0.999f, 0.002f);

    auto sine = makeEffect("VintageTremolo", {{"Shape", 0.0f}, {"Depth", 1.0f}, {"Rate", 0.0f}});
    const Range deep = gainRange(sine);
    EXPECT_NEAR(deep.lowest, -0.0007f, 0.0005f);
    EXPECT_NEAR(deep.highest, 1.0f, 0.001f);
}

TEST(VintageTremolo, ShowsItsRateAsNoteValueInSync) {
    auto tremolo = makeEffect("VintageTremolo");
    EXPECT_EQ(tremolo.text("Rate"), "5.45 Hz");
    tremolo.set("Sync", 1.0f);
    EXPECT_EQ(tremolo.text("Rate"), "8 ");
}

TEST(VintageTremolo, StaysWithinItsDepthInThePreRoll) {
    auto tremolo = makeEffect("VintageTremolo", {{"Shape", 0.0f}, {"Sync", 1.0f}});
    tremolo.context.position = -16.0;
    const Range gains = gainRange(tremolo, 5);
    EXPECT_GT(gains.lowest, 0.2f);
    EXPECT_LE(gains.highest, 1.0f);
}
