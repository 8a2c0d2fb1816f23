/*
 * Measures filters and equalisers as complete effects, by their gain at single frequencies and by
 * how they move when a setting or the song position changes. Gains are set in tenths of a decibel,
 * so 120 means 12 dB. An effect with neutral settings has to return its input bit for bit, not
 * just closely.
 */
#include <gtest/gtest.h>

#include "tests/fixed_block_fx/Instance.h"

TEST(Filters, HaveTheirResponses) {
    const struct {
        const char* name;
        std::initializer_list<Setting> settings;
        double hz, db;
    } cases[] = {
        {"LP Filter", {}, 100, 0.0},
        {"LP Filter", {}, 1500, -6.0},
        {"LP Filter", {}, 6000, -48.1},
        {"HP Filter", {{"Freq", 0}}, 10, -6.0},
        {"LP Shelving Filter", {{"Gain", 120}}, 50, 12.0},
        {"HP Shelving Filter", {{"Gain", 120}}, 50, 0.0},
        {"PEQ 4-Band", {{"Gain2", 60}}, 820, 5.4},
        {"PEQ 4-Band", {{"Gain2", -180}, {"Q2", 25}}, 820, -16.9},
        {"PEQ 4-Band", {{"Gain2", -180}, {"Q2", 100}}, 820, -16.9},
        {"PEQ 2-Band, 2-Shelf", {{"LowGain", -60}}, 10, -6.0},
        {"PEQ 2-Band, 2-Shelf", {{"HiGain", 60}}, 20000, 6.0},
        {"PEQ 2-Band, 2-Shelf", {{"Gain1", 60}}, 820, 3.5},
        // Between equal cutoffs a sweep stands still: here at 632 Hz, with a Q of 6.8.
        {"LP Filter Sweep", {{"DryWet", 100}, {"LowFreq", 50}, {"HiFreq", 50}, {"Res", 100}}, 632, 16.6},
        {"HP Filter Sync", {{"LowFreq", 0}, {"HiFreq", 0}, {"Res", 0}}, 20, -6.0},
    };
    for (const auto& c : cases)
        EXPECT_NEAR(Instance(c.name, c.settings).dbAt(c.hz), c.db, 0.15) << c.name << " at " << c.hz;
}

TEST(Filters, ShelvesAndEqualisersWithoutGainReturnTheInput) {
    const Stereo noise = noiseSignal(1024);
    for (const char* name : {"HP Shelving Filter", "LP Shelving Filter", "PEQ 4-Band", "PEQ 2-Band, 2-Shelf"})
        EXPECT_TRUE(Instance(name).render(noise) == noise) << name;
}

TEST(Filters, BlockSmoothingMovesAGainUntilItIsSnapped) {
    const ScopedSmoothing smoothing(0.9f);
    Instance shelf("LP Shelving Filter");
    // The filter settles on the constant first, so that afterwards only the gain moves.
    shelf.render(Stereo(1024, 1.0f));
    // Two blocks at a pole of 0.9 cover 1 - 0.9 * 0.9 = 0.19 of the way to 6 dB, a factor of
    // 1.99526.
    EXPECT_NEAR(shelf.set("Gain", 60).render(Stereo(128, 1.0f)).left.back(), 1.0f + 0.19f * 0.99526f, 1e-4f);
    shelf.descriptor.snapParams(shelf.state);
    EXPECT_NEAR(shelf.render(Stereo(64, 1.0f)).left[0], 1.99526f, 1e-4f);
}

TEST(SweptFilter, FollowsTheSongPositionWithoutBursting) {
    Instance filter("LP Filter Sync");
    // With divisions this long the phase hardly moves during a rendering, so the filter stays
    // where the phase is put below.
    filter.setDivisionLengths(1e9f);
    for (int jump = 0; jump < 8; ++jump) {
        const bool open = jump % 2 == 1;
        filter.tempo->divisionPhase[9 - 1] = open ? 0.25f : 0.75f;
        // A period is 400 frames. The signal ends on a whole one, so the next rendering continues
        // it smoothly, and the last 400 frames hold a full period for the peak.
        const Stereo output = filter.render(sineWave(110.25, 6400));
        EXPECT_LT(peakOf(output.left), 1.0f);
        EXPECT_EQ(peakOf(lastOf(output.left, 400)) > 0.015f, open);
    }
}
