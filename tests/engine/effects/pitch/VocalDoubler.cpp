/*
 * Checks the levels, sides, pitch and tail of the voices that the VocalDoubler effect adds to a
 * lead. The lead or the voices are muted by their volume where the other is to be measured alone.
 * With full spread a single voice is on the right and the lead on the left, so each side shows one
 * of them. A constant input makes the voices add up to a plain sum, from which their number can be
 * told.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "tests/support/EffectHarness.h"

namespace {
// Five choices share the range from 0 to 1, so choice 3, six voices, is 0.75.
constexpr float voices(int choice) {  // of 1, 2, 4, 6, 8
    return float(choice) * 0.25f;
}
}  // namespace

TEST(VocalDoubler, PansASingleDoubleOppositeTheLead) {
    auto doubler = makeEffect("VocalDoubler", {{"VoiceNum", 0.0f}, {"Spread", 1.0f}, {"DoubVol", 0.0f}});
    Stereo output = doubler.render(sineWave(300.0, 44100));
    EXPECT_NEAR(peakOf(output.left), 0.25f, 1e-3f);
    EXPECT_EQ(peakOf(output.right), 0.0f);

    doubler.set("LeadVol", 0.0f);
    doubler.set("DoubVol", 0.7071f);
    // Called after the new levels are set, as the left side has to be exactly 0 from the first
    // sample on.
    doubler->prepare(nullptr);
    output = doubler.render(sineWave(300.0, 44100));
    EXPECT_EQ(peakOf(output.left), 0.0f);
    EXPECT_GT(peakOf(output.right), 0.3f);
}

// With a steady input every voice adds its level.
TEST(VocalDoubler, EndsWithTheVoicesThatWereLastAskedFor) {
    // The row {4, 1, 3} asks for 8, 2 and then 6 voices while earlier fades still run. It must end
    // at 3.6 times the input, 0.36, whatever was asked for in between.
    constexpr struct {
        int choices[3];
        float sum;
    } cases[] = {{{4, 1, 4}, 4.0f}, {{4, 1, 3}, 3.6f}, {{1, 4, 1}, 1.8f}, {{4, 0, 0}, 1.0f}};
    for (const auto& [choices, sum] : cases) {
        auto doubler = makeEffect("VocalDoubler", {{"LeadVol", 0.0f}, {"Spread", 0.0f}, {"VoiceNum", 1.0f}});
        doubler.render(Stereo(44100, 0.1f));
        for (const int choice : choices) {
            doubler.set("VoiceNum", voices(choice));
            doubler.render(Stereo(1000, 0.1f));  // shorter than a voice takes to fade
        }
        // Long enough for the last fades to end before the level is read.
        doubler.render(Stereo(8192, 0.1f));
        EXPECT_NEAR(doubler.render(Stereo(64, 0.1f)).left[0], 0.1f * sum, 1e-3f) << doubler.text("VoiceNum");
    }
}

TEST(VocalDoubler, StaysNearTheTuneInLargeBlocks) {
    EffectOnBench doubler("VocalDoubler", {{"VoiceNum", 0.0f}, {"Spread", 1.0f}, {"Pitch", 0.4f}}, 44100.0f,
                          4096);
    const Stereo output = doubler.render(sineWave(300.0, 44100 * 8));
    for (size_t second = 1; second < 7; ++second) {
        const double pitch = pitchOf(std::span(output.right).subspan(44100 * second, 22050));
        EXPECT_GE(pitch, 299.0);
        // 335 Hz is 1.91 semitones above 300 Hz.
        EXPECT_LE(pitch, 335.0) << "more than two semitones sharp";
    }
}

TEST(VocalDoubler, LetsItsVoicesFinish) {
    auto doubler = makeEffect("VocalDoubler", {{"Delay", 1.0f}});
    doubler.render(sineWave(200.0, 44100));
    int blocks = 0;
    while (!doubler.tailIsOver()) ++blocks;
    EXPECT_GT(blocks, 20) << "they come later than the lead";
}

// At the slowest speed a voice moves a tenth of the way in each step.
TEST(VocalDoubler, VoicesStartAtTheirFullDeviation) {
    auto doubler = makeEffect(
        "VocalDoubler",
        {{"VoiceNum", 0.0f}, {"Pitch", 0.4f}, {"PitchSpeed", 0.0f}, {"Delay", 0.0f}, {"LeadVol", 0.0f}});
    const auto output = doubler.render(sineWave(300.0, 16000)).right;
    // The deviation is measured in cents. A voice that began without any would have made 10% of
    // the way after one step and 19% after two, and would read too low here.
    EXPECT_NEAR(1200.0 * std::log2(pitchOf(std::span(output).subspan(6000)) / 300.0), 100.0, 15.0);
}
