/*
 * Checks how the BeatCutter effect cuts a song into slices and repeats, freezes, gates and pans
 * them. The position and tempo of the context decide where slices begin, and notify tells the
 * effect when the test changes them. Noise serves as input where it matters which part is played:
 * it resembles only itself, so likeness finds the source of a piece of output. Without settings
 * the sound has to pass nearly unchanged.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {

// An eighth of a second is 5512.5 samples, rounded down.
constexpr int slice = 5512;  // samples of a sixteenth at 120 beats per minute

// How much 20 ms of one signal are like 20 ms of another: 1 for the same.
double likeness(const std::vector<float>& a, int fromA, const std::vector<float>& b, int fromB) {
    // The small start values keep silence from dividing 0 by 0; it gives a likeness of 0.
    double ab = 0.0, aa = 1e-9, bb = 1e-9;
    for (int i = 0; i < 882; ++i) {
        const double x = a[size_t(fromA + i)], y = b[size_t(fromB + i)];
        ab += x * y;
        aa += x * x;
        bb += y * y;
    }
    return ab / std::sqrt(aa * bb);
}

}  // namespace

// Slices follow each other without a seam, also when the song jumps right after a new one has begun.
TEST(BeatCutter, PassesTheSoundByDefault) {
    EffectOnBench cutter("BeatCutter", {}, 44100.0f, 32);
    cutter.context.position = -8.0;
    cutter.render(Stereo(64));
    const Stereo input = sineWave(1000.0, 44100 * 4);
    float worst = 0.0f;
    for (size_t start = 0; start + 3200 <= input.size(); start += 3200) {
        Stereo part(3200);
        std::copy_n(input.left.begin() + ptrdiff_t(start), 3200, part.left.begin());
        const Stereo output = cutter.render(part);
        for (size_t i = 0; i < part.size(); ++i)
            worst = std::max(worst, std::fabs(output.left[i] - part.left[i]));
        const size_t round = start / 3200;
        // Odd rounds land 0.0005 beats before a whole beat, about 13 samples at 100 beats per
        // minute, so a new slice begins within the first block of 32. Even rounds land at uneven
        // places, some before the start of the song.
        cutter.context.position = round % 2 ? double(round) - 0.0005 : double(round) * 0.37 - 4.0;
        cutter->notify(Transport::jumped, 1.0);
        if (cutter.context.setTempo(100.0 + double(round))) cutter->notify(Transport::tempoChanged, 0.0);
    }
    EXPECT_LT(worst, 0.01f) << "of 0.25";
}

TEST(BeatCutter, PlaysWithSlicesWhileButtonsAreHeld) {
    // The third slice begins at 2 * slice. When repeated, it is heard again in the fourth, so
    // sample 3 * slice + 1000 plays 2 * slice + 1000. When frozen, its beginning comes back after
    // 35 ms, about 1543 samples.
    const struct {
        const char* button;
        EffectOnBench::Settings settings;
        int at;      // sample in the output
        int source;  // the one in the input that it should play
    } cases[] = {
        {"RepeatNow", {}, 2 * slice + 1000, 2 * slice + 1000},
        {"RepeatNow", {}, 3 * slice + 1000, 2 * slice + 1000},
        {"FreezeNow", {}, 2 * slice + 200, 2 * slice + 200},
        {"FreezeNow", {}, 2 * slice + 200 + 1542, 2 * slice + 200},  // a loop of 35 ms
        {"GateNow", {{"AutoPan", 0.0f}}, 2 * slice + 500, 2 * slice + 500},
    };
    for (const auto& [button, settings, at, source] : cases) {
        EffectOnBench cutter("BeatCutter", settings);
        cutter.set(button, 1.0f);
        const Stereo input = noiseSignal(5 * slice);
        const Stereo output = cutter.render(input);
        EXPECT_GT(likeness(output.left, at, input.left, source), 0.8) << button << " at " << at;
    }
}

TEST(BeatCutter, CutsSlicesShortFromSideToSide) {
    auto cutter = makeEffect("BeatCutter", {{"GateNow", 1.0f}, {"AutoPan", 1.0f}, {"GateTime", 0.5f}});
    const Stereo output = cutter.render(noiseSignal(4 * slice));
    const auto level = [&](const std::vector<float>& side, int at) {
        return rmsOf(std::span(side).subspan(size_t(at), 1000));
    };
    // Even slices are on the left and odd ones on the right. Each sounds from sample 500 to 1500
    // and is silent from 3500 on, with the end of the gate somewhere between.
    for (int i = 0; i < 4; ++i) {
        const auto &loud = i % 2 ? output.right : output.left, &quiet = i % 2 ? output.left : output.right;
        EXPECT_GT(level(loud, i * slice + 500), 0.2f) << i;
        EXPECT_EQ(level(quiet, i * slice + 500), 0.0f) << i;
        EXPECT_EQ(level(loud, i * slice + 3500), 0.0f) << i;
    }
}

TEST(BeatCutter, FreezesSlicesThatAreNoLongerThanTheirLoop) {
    EffectOnBench cutter("BeatCutter",
                         {{"Speed", 0.0f}, {"GateNow", 1.0f}, {"GateTime", 0.07f}, {"FreezeNow", 1.0f}},
                         48000.0f);
    // The loop of 35 ms has 1680 samples at 48000 Hz, and so has the gate: 0.07 of 24000, half a
    // beat at this tempo.
    cutter.context.setTempo(60.0);  // 1680 samples both
    EXPECT_TRUE(allFinite(cutter.render(noiseSignal(96000)).left));
}
