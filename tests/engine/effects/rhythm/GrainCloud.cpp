/*
 * Checks that the GrainCloud effect is neutral by default, moves its grains to the notes of a
 * scale and stays bounded with full feedback. Grains come and go, so the pitch test searches for
 * the loudest moment at the wanted frequency instead of expecting a steady tone.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "tests/support/EffectHarness.h"

TEST(GrainCloud, PassesTheSoundAsItIsAtFirst) {
    auto cloud = makeEffect("GrainCloud");
    EXPECT_NEAR(gainInDb(cloud, 1000.0), 0.0, 0.2);
}

TEST(GrainCloud, MovesGrainsToTheScale) {
    // A pitch of 0.65 is 0.15 * 24 = 3.6 semitones up. In octaves the nearest step is 0, so 500 Hz
    // stay; in major it is the third, 4 semitones.
    const struct {
        float pitch, scale;
        double hz;  // that 500 Hz become
    } cases[] = {
        {1.0f, 0.0f, 1000.0},
        {0.0f, 0.0f, 250.0},
        {0.65f, 0.0f, 500.0 * std::exp2(3.6 / 12.0)},
        {0.65f, 1.0f, 500.0},                          // octaves
        {0.65f, 0.5f, 500.0 * std::exp2(4.0 / 12.0)},  // major
    };
    for (const auto& [pitch, scale, hz] : cases) {
        auto cloud = makeEffect("GrainCloud", {{"Pitch", pitch}, {"PitchQuantize", scale}, {"Rate", 0.0f}});
        cloud.render(sineWave(500.0, 88200));
        // A part that one grain fills for the most
        const Stereo output = cloud.render(sineWave(500.0, 44100));
        double loudest = 0.0;
        // Windows of 0.2 s overlap by half, so a grain that straddles two of them is caught by the
        // one between.
        for (size_t start = 0; start + 8820 <= output.size(); start += 4410)
            loudest = std::max(loudest, amplitudeAt(std::span(output.left).subspan(start, 8820), hz));
        EXPECT_GT(loudest, 0.15) << pitch << " " << scale;
    }
}

TEST(GrainCloud, NeverBlowsUpWithFeedback) {
    // The shape of the grains changes how much of them overlaps, and with it the gain of the loop.
    for (const float attack : {0.0f, 0.4f, 0.6f, 1.0f}) {
        auto cloud = makeEffect("GrainCloud", {{"Feedback", 1.0f}, {"Attack", attack}});
        EXPECT_LT(peakOf(cloud.render(noiseSignal(88200)).left), 8.0f) << attack;
    }
}
