#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/EffectHarness.h"

namespace {

// How strongly the level of a high tone swings at each of the speeds, over ten seconds.
std::vector<double> swings(EffectOnBench& speaker, std::initializer_list<double> speeds) {
    Stereo output = speaker.render(sineWave(3000.0, 441000));
    for (float& sample : output.left) sample = std::fabs(sample);
    std::vector<double> found;
    for (const double hz : speeds) found.push_back(amplitudeAt(output.left, hz));
    return found;
}

}  // namespace

TEST(RotarySpeaker, TurnsItsHornAtTheChosenSpeed) {
    auto speaker = makeEffect("RotarySpeaker");
    const auto fast = swings(speaker, {0.85, 6.52});
    EXPECT_GT(fast[1], 10.0 * fast[0]);
    speaker.set("Speed", 0.0f);
    speaker.renderSilence(4 * 44100);  // braking
    const auto slow = swings(speaker, {0.85, 6.52});
    EXPECT_GT(slow[0], 2.0 * slow[1]);
    speaker.set("Speed", 0.5f);
    speaker.renderSilence(15 * 44100);
    const auto stopped = swings(speaker, {0.85, 6.52});
    EXPECT_LT(stopped[0] + stopped[1], 0.02 * fast[1]);
}

TEST(RotarySpeaker, SplitsTheSoundBetweenDrumAndHorn) {
    auto drum = makeEffect("RotarySpeaker", {{"Balance", 0.0f}, {"Speed", 0.5f}, {"Drive", 0.0f}});
    EXPECT_GT(gainInDb(drum, 100.0), gainInDb(drum, 6000.0) + 30.0);
    EXPECT_EQ(drum.text("Balance"), "100:0 ");
    auto horn = makeEffect("RotarySpeaker", {{"Balance", 1.0f}, {"Speed", 0.5f}, {"Drive", 0.0f}});
    EXPECT_GT(gainInDb(horn, 1500.0), gainInDb(horn, 60.0) + 10.0);
}
