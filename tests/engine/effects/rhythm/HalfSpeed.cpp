/*
 * Checks that the HalfSpeed effect plays each loop slowly from its beginning and catches up with
 * the song at the next one. Clicks at a known place in three loops show by their delay how much
 * slower they are played. The song position and tempo decide where loops begin, so they are set in
 * the context before notify announces them. A last test switches the settings about and looks for
 * steps in level.
 */
#include <gtest/gtest.h>

#include "tests/engine/effects/rhythm/songJumps.h"

using namespace Zel::H3M;

TEST(HalfSpeed, SlowsDownAndCatchesUpWithEachLoop) {
    // A loop is one beat here, 22050 samples at 120 beats per minute. From -2.5 the next beat is
    // half a beat away, so the first whole loop starts at 11025. At 40 a beat has 66150 samples
    // and the loop is half of that.
    const struct {
        const char* what;
        double start, tempo;
        float mode;
        int firstLoop, loop;  // samples
        double slowdown;
    } cases[] = {
        {"half", 0.0, 120, 0.5f, 0, 22050, 2.0},
        {"a quarter", 0.0, 120, 1.0f, 0, 22050, 4.0},
        {"from a later beat on", 8.0, 120, 0.5f, 0, 22050, 2.0},
        {"in the pre-roll", -2.5, 120, 0.5f, 11025, 22050, 2.0},
        {"in a slow song, where loops are half as long", 1.0, 40, 0.5f, 0, 33075, 2.0},
    };
    for (const auto& [what, start, tempo, mode, firstLoop, loop, slowdown] : cases) {
        auto half = makeEffect("HalfSpeed", {{"LoopLength", 6.0f / 14.0f}, {"Mode", mode}});
        half.context.position = start;
        half.context.setTempo(tempo);
        half->notify(Transport::started | Transport::jumped | Transport::tempoChanged, start);
        Stereo clicks(size_t(firstLoop + 3 * loop));
        // At half speed a click 1000 samples into its loop comes out at 2000, at a quarter at
        // 4000, still within the loop.
        for (int i = 0; i < 3; ++i) clicks.left[size_t(firstLoop + i * loop + 1000)] = 1.0f;
        const auto output = half.render(clicks).left;
        for (int i = 0; i < 3; ++i) {
            const auto begin = output.begin() + firstLoop + i * loop;
            const auto loudest = std::max_element(
                begin, begin + loop, [](float a, float b) { return std::fabs(a) < std::fabs(b); });
            EXPECT_NEAR(double(loudest - begin), 1000.0 * slowdown, 5.0) << what << ", loop " << i;
        }
    }
}

TEST(HalfSpeed, NeverJumpsInLevel) {
    auto half = makeEffect("HalfSpeed", {{"LoopLength", 0.5f}, {"Smooth", 0.6f}});
    // The settings repeat after 11, 3 and 4 rounds, which share no factor, so they meet in ever
    // new combinations for 132 rounds.
    EXPECT_LT(steepestStep(half,
                           [&](int round) {
                               half.set("On", round % 11 < 8);
                               half.set("Mode", float(round % 3) * 0.5f);
                               half.set("HPF", float(round % 4) * 0.1f);
                           }),
              0.02f);
}
