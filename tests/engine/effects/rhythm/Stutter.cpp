#include <gtest/gtest.h>

#include "tests/engine/effects/rhythm/songJumps.h"

using namespace Zel::H3M;

namespace {

// Whether a run of samples sounds like an earlier one.
bool repeats(const std::vector<float>& output, double at, double earlier) {
    double best = 0.0, energy = 0.0;
    for (int shift = -1; shift <= 1; ++shift) {
        double product = 0.0;
        for (int i = 0; i < 2000; ++i) {
            const double x = output[size_t(int(at) + i)], y = output[size_t(int(earlier) + i + shift)];
            product += x * y;
            energy += (x * x + y * y) / 6.0;
        }
        best = std::max(best, product);
    }
    return best > 0.6 * energy;
}

}  // namespace

TEST(Stutter, PlaysTheStartOfEachIntervalAgain) {
    const struct {
        const char* what;
        float sync, length;
        double start, tempo;
        double interval, first;  // samples, from the start to the first whole interval
    } cases[] = {
        {"free", 0.0f, 0.5f, 0.0, 120, 11355.75, 0.0},
        {"eighths", 1.0f, 0.75f, 0.0, 120, 11025, 0.0},
        {"eighths from within a beat", 1.0f, 0.75f, 2.4, 120, 11025, 0.1 * 22050},
        {"quarters in the pre-roll", 1.0f, 1.0f, -3.3, 120, 22050, 0.3 * 22050},
        {"quarters that are longer than a second", 1.0f, 1.0f, 0.5, 40, 33075, 0.0},
    };
    for (const auto& [what, sync, length, start, tempo, interval, first] : cases) {
        auto stutter =
            makeEffect("Stutter", {{"Sync", sync}, {"IntervalLength", length}, {"NumSteps", 0.0f}});
        stutter.context.position = start;
        stutter.context.setTempo(tempo);
        const auto output = stutter.render(noiseSignal(44100 * 4)).left;
        for (int i = 1; i < 4; ++i) {
            const double beginning = first + interval * i;
            EXPECT_TRUE(repeats(output, beginning + 0.5 * interval + 300, beginning + 300))
                << what << ", " << i;
            EXPECT_FALSE(repeats(output, beginning + interval + 300, beginning + 300)) << what << ", " << i;
        }
    }
}

TEST(Stutter, HoldsAFrozenIntervalWhenTheInputFallsSilent) {
    auto stutter = makeEffect("Stutter");
    stutter.render(noiseSignal(44100));
    stutter.set("Freeze", 1.0f);
    stutter.render(noiseSignal(11025));
    for (int block = 0; block < 500; ++block) ASSERT_FALSE(stutter.tailIsOver()) << "after " << block;
    EXPECT_GT(peakOf(stutter.renderSilence(11025).left), 0.01f);
    stutter.set("Freeze", 0.0f);
    int blocks = 0;
    while (!stutter.tailIsOver() && blocks < 1000) ++blocks;
    EXPECT_LT(blocks, 200);
}

TEST(Stutter, NeverJumpsInLevel) {
    auto stutter = makeEffect("Stutter", {{"IntervalLength", 1.0f}, {"Width", 0.3f}});
    EXPECT_LT(steepestStep(stutter,
                           [&](int round) {
                               stutter.set("Freeze", round % 7 < 3);
                               stutter.set("NumSteps", float(round % 4) * 0.1f);
                               stutter.set("Sweep", float(round % 10) * 0.1f);
                           }),
              0.03f);
}

TEST(Stutter, ShowsItsIntervalAsNoteOrTime) {
    auto stutter = makeEffect("Stutter");
    EXPECT_EQ(stutter.text("IntervalLength"), "1/16 ");
    stutter.set("Sync", 0.0f);
    EXPECT_EQ(stutter.text("IntervalLength"), "258 ms");
}
