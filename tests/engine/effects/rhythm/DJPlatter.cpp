/*
 * Checks how the DJPlatter effect stops a sound, spins back through what has played and returns to
 * normal. The speed is read from the number of cycles that cyclesIn finds in a sine. One platter
 * is rendered again and again, so each check builds on what was played before.
 */
#include <gtest/gtest.h>

#include "tests/engine/effects/rhythm/songJumps.h"

using namespace Zel::H3M;

namespace {

int cyclesIn(const std::vector<float>& samples) {
    int cycles = 0;
    // Counts upward crossings of zero. The 500 cycles of half a second give 499, because the first
    // begins at the first sample and has none before it.
    for (size_t i = 1; i < samples.size(); ++i) cycles += samples[i - 1] < 0.0f && samples[i] >= 0.0f;
    return cycles;
}

}  // namespace

TEST(DJPlatter, StopsWithinItsBeats) {
    auto platter = makeEffect("DJPlatter", {{"Mode", 1.0f}, {"Beats", 0.4f}});  // one beat
    EXPECT_EQ(cyclesIn(platter.render(sineWave(1000.0, 22050)).left), 499);
    platter.set("On", 1.0f);
    // The speed falls as 1 - t^0.75.
    EXPECT_NEAR(cyclesIn(platter.render(sineWave(1000.0, 22050)).left), 500.0 * (1.0 - 1.0 / 1.75), 5.0);
    platter.render(sineWave(1000.0, 2000));
    EXPECT_LT(peakOf(platter.render(sineWave(1000.0, 22050)).left), 1e-4f);
    platter.set("On", 0.0f);
    EXPECT_EQ(cyclesIn(platter.render(sineWave(1000.0, 22050)).left), 499);
}

TEST(DJPlatter, SpinsBackToWhatHasPlayed) {
    auto platter = makeEffect("DJPlatter", {{"Spinup", 1.0f}});
    platter.render(noiseSignal(22050));
    // A tenth of a second of silence, which spinning back has to cross before it reaches the
    // noise.
    platter.render(Stereo(4410));
    platter.set("On", 1.0f);
    EXPECT_LT(peakOf(platter.render(Stereo(2205)).left), 1e-3f) << "still in the pause";
    platter.render(Stereo(8820));
    EXPECT_FALSE(platter.tailIsOver()) << "though nothing comes in";
    EXPECT_GT(peakOf(platter.render(Stereo(2205)).left), 0.1f);
}

TEST(DJPlatter, NeverJumpsInLevel) {
    auto platter = makeEffect("DJPlatter", {{"Beats", 0.4f}, {"Spinup", 1.0f}});
    EXPECT_LT(steepestStep(platter,
                           [&](int round) {
                               platter.set("Mode", float(round % 2));
                               // On lasts two rounds and the mode changes in each, so both modes
                               // are switched on and off.
                               platter.set("On", round % 4 < 2);
                           }),
              0.025f);
}

TEST(DJPlatter, StartsWithTheCurveOfItsMode) {
    EXPECT_NEAR(makeEffect("DJPlatter").get("Curve"), 0.667f, 0.001f);
}
