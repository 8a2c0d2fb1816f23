#include <gtest/gtest.h>

#include <cmath>

#include "engine/core/Noise.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {
constexpr float quiet = 0.03f;  // louder tones are turned down

float frequency(double hz) {
    return float(std::log(hz / 20.0) / std::log(1000.0));
}
}  // namespace

TEST(Spectral, KeepsWhatLiesInItsRangeOrOutsideWhenCrossed) {
    for (const bool isCrossed : {false, true}) {
        auto gate = makeEffect("Spectral", {{isCrossed ? "MaxFreq" : "MinFreq", frequency(500.0)},
                                            {isCrossed ? "MinFreq" : "MaxFreq", frequency(2000.0)}});
        EXPECT_NEAR(gainInDb(gate, 1000.0, quiet), isCrossed ? -200.0 : 1.0, isCrossed ? 140.0 : 0.2);
        EXPECT_NEAR(gainInDb(gate, 4000.0, quiet), isCrossed ? 1.0 : -200.0, isCrossed ? 0.2 : 140.0);
    }
}

TEST(Spectral, LeavesTheOvertonesOfTheLastNote) {
    auto gate = makeEffect("Spectral", {{"HarmOn", 1.0f}, {"Harm", 0.5f}});
    EXPECT_TRUE(gate->handleEvent(H3Event::noteOn(69, 100)));  // 880 Hz
    EXPECT_GT(gainInDb(gate, 1760.0, quiet), -1.0);
    EXPECT_GT(gainInDb(gate, 2640.0, quiet), -1.0);
    EXPECT_LT(gainInDb(gate, 2200.0, quiet), -40.0);
    EXPECT_LT(gainInDb(gate, 880.0, quiet), -40.0);
}

TEST(Spectral, PullsTheSidesApartAboveAFrequencyOnly) {
    auto gate = makeEffect("Spectral", {{"Stereo", 1.0f}, {"StereoLP", frequency(1000.0)}});
    const auto difference = [&](double hz) {
        Stereo output = gate.render(sineWave(hz, 22050, quiet));
        for (size_t i = 0; i < output.size(); ++i) output.left[i] -= output.right[i];
        return rmsOf(std::span(output.left).subspan(11025));
    };
    EXPECT_LT(difference(300.0), 0.0001f);
    EXPECT_GT(difference(1300.0), 0.004f);
    EXPECT_GT(difference(5000.0), 0.004f);
}

// How much is left of the tone changes with the beat, never in between.
TEST(Spectral, DissolvesInTimeWithTheSong) {
    setWhiteNoiseState(1);
    auto gate = makeEffect("Spectral", {{"Dissolve", 0.1f}, {"Sync", 1.0f}, {"Rate", 0.3f}});
    EXPECT_EQ(gate.text("Rate"), "1/4 ");
    const size_t beat = 22050;
    const Stereo output = gate.render(sineWave(1000.0 * 44100.0 / 44032.0, beat * 32, quiet));
    int changes = 0;
    float last = 0.0f;
    for (size_t start = beat; start < output.size(); start += beat) {
        // A draw is heard from one to two frames later.
        const float early = rmsOf(std::span(output.left).subspan(start + 5000, 4000));
        const float late = rmsOf(std::span(output.left).subspan(start + beat - 4000, 4000));
        EXPECT_NEAR(early, late, 0.001f) << "beat " << start / beat;
        changes += std::fabs(late - last) > 0.003f;
        last = late;
    }
    EXPECT_GT(changes, 5);
}
