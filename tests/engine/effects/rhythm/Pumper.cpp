#include <gtest/gtest.h>

#include "tests/engine/effects/rhythm/songJumps.h"

using namespace Zel::H3M;

namespace {

// The gains of the next samples.
std::vector<float> gainsOf(EffectOnBench& pumper, size_t frames) {
    return pumper.render(Stereo(frames, 1.0f)).left;
}

// Where the gain starts to fall after it was up.
std::vector<int> ducksIn(const std::vector<float>& gains) {
    std::vector<int> starts;
    bool isUp = true;
    for (size_t i = 1; i < gains.size(); ++i) {
        if (isUp && gains[i] < gains[i - 1] - 1e-5f) starts.push_back(int(i) - 1);
        isUp = gains[i] >= gains[i - 1];
    }
    return starts;
}

void startAt(EffectOnBench& pumper, double position) {
    const double jump = position - pumper.context.position;
    pumper.context.position = position;
    pumper->notify(Transport::started | Transport::jumped, jump);
}

}  // namespace

TEST(Pumper, DucksOnEachBeatAndComesBack) {
    auto pumper = makeEffect("Pumper");
    startAt(pumper, 0.0);
    const auto gains = gainsOf(pumper, 44100);
    EXPECT_EQ(ducksIn(gains), (std::vector{0, 22050}));
    EXPECT_NEAR(*std::min_element(gains.begin(), gains.end()), 0.04f + 0.01f, 0.001f);
    EXPECT_EQ(gains[22000], 1.0f);
}

TEST(Pumper, DucksOnTheBeatWhereverTheSongStarts) {
    const struct {
        const char* what;
        double start, tempo, beatsPerBar;
        float speed, shift;
        std::vector<int> ducks;
    } cases[] = {
        {"on a later beat", 4.0, 120, 4, 0.3f, 0.5f, {0, 22050}},
        {"between two beats", 4.5, 120, 4, 0.3f, 0.5f, {11025, 33075}},
        {"in the pre-roll of a bar of 7/8", -3.0, 120, 3.5, 0.3f, 0.5f, {11025, 33075}},
        {"at half the tempo", 1.0, 60, 4, 0.3f, 0.5f, {0}},
        {"50 ms late", 4.0, 120, 4, 0.3f, 0.853553f, {2205, 24255}},
        {"50 ms early, once for each beat", 4.5, 120, 4, 0.3f, 0.146447f, {8820, 30870}},
        {"early, but the song starts only on the beat", 4.0, 120, 4, 0.3f, 0.146447f, {0, 19845, 41895}},
    };
    for (const auto& [what, start, tempo, beatsPerBar, speed, shift, ducks] : cases) {
        auto pumper = makeEffect("Pumper", {{"Speed", speed}, {"Shift", shift}, {"ReleaseTime", 0.3f}});
        pumper.context.setTempo(tempo);
        pumper.context.beatsPerBar = beatsPerBar;
        startAt(pumper, start);
        const auto found = ducksIn(gainsOf(pumper, 44000));
        ASSERT_EQ(found.size(), ducks.size()) << what;
        for (size_t i = 0; i < ducks.size(); ++i) EXPECT_NEAR(found[i], ducks[i], 1) << what;
    }
}

// A release that is longer than the beat is cut short by the next one.
TEST(Pumper, NeverJumpsInLevel) {
    auto pumper = makeEffect("Pumper", {{"ReleaseTime", 1.0f}, {"Speed", 0.5f}});
    EXPECT_LT(steepestStep(pumper, [&](int round) { pumper.set("Depth", float(round % 10) * 0.1f); }),
              0.015f);
}
