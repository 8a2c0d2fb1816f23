/*
 * Checks effects whose gain, delay or filter moves, first through the bare LFO functions and then
 * through whole Instances. Constant input turns the output into the gain curve itself, and an
 * impulse turns it into a map of the delay taps. Where a moving LFO would blur the measurement,
 * its rate is set to 0 or its divisions are made extremely long.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "fixed_block_fx/common/Lfo.h"
#include "tests/fixed_block_fx/Instance.h"

using namespace Zel::FixedBlock;

TEST(Lfo, ShapesWrapTheirPhase) {
    EXPECT_EQ(lfoSine(1.25f), 1.0f);
    EXPECT_EQ(lfoSine(-0.25f), -1.0f);
    EXPECT_EQ(lfoTriangle(0.25f), 1024.0f / 1025.0f);
    EXPECT_EQ(lfoTriangle(0.5f), 4.0f / 1025.0f);
    EXPECT_EQ(lfoTriangle(0.75f), -1020.0f / 1025.0f);
    EXPECT_EQ(lfoTriangle(0.9995f), -12.0f / 1025.0f);
}

TEST(Lfo, ANewDivisionFadesInOver100BlocksAndASecondRequestWaits) {
    SyncBlock tempo = {};
    tempo.divisionPhase[9 - 1] = 0.25f;   // 1
    tempo.divisionPhase[12 - 1] = 0.75f;  // -1, and division 11 gives 0
    SyncedLfo lfo({});
    lfo.setRate(9);
    lfo.snap();
    lfo.setRate(11);
    // Division 11 is reached at block 100 with a value of 0. Only then does the fade to division
    // 12 start, passing -0.5 at block 150 and ending with -1 at block 200. If the request at block
    // 50 were taken up at once, the straight line would bend there.
    for (int block = 0; block < 220; ++block) {
        if (block == 50) lfo.setRate(12);
        ASSERT_NEAR(lfo.next(&tempo)[0], std::max(-1.0, 1.0 - 0.01 * block), 1e-5) << block;
    }
}

TEST(Autopan, ItsGainsAddUpToOne) {
    for (const char* name : {"Autopan", "Autopan Sync"}) {
        const Stereo gains = Instance(name, {{"Rate", 100}}).render(Stereo(16384, 1.0f));
        for (size_t n = 300; n < gains.size(); ++n) ASSERT_NEAR(gains.left[n] + gains.right[n], 1.0f, 4e-3f);
        // Rules out two constant gains of 0.5, which would pass the check of the sum too.
        EXPECT_GT(peakOf(gains.left), 0.98f);
    }
}

TEST(Tremolo, RunsAtItsRateAndTurnsSquare) {
    const Stereo sine = Instance("Tremolo", {{"Rate", 100}}).render(Stereo(88200, 1.0f));
    EXPECT_NEAR(amplitudeAt(sine.left, 22.29), 0.5, 0.02);
    const Stereo square = Instance("Tremolo Sync", {{"Sin->Sqr", 100}}).render(Stereo(9000, 1.0f));
    EXPECT_NEAR(square.right[500], 1.0f, 0.01f);
    EXPECT_NEAR(square.right[5000], 0.0f, 0.01f);
}

TEST(AutoWah, OpensWithTheLevel) {
    EXPECT_NEAR(Instance("Auto Wah").dbAt(40.0, 1e-5f), 14.0, 0.3);  // a Q of 5, also before "Res" is set
    EXPECT_GT(Instance("Auto Wah").dbAt(4000.0, 0.12f), Instance("Auto Wah").dbAt(4000.0, 0.001f) + 30.0);
}

TEST(Chorus, ItsShortestVoiceComesFromTheOtherSide) {
    for (auto [name, share] : {std::pair{"Chorus 4-voice", 0.42}, {"Chorus 2-voice", 0.73}}) {
        const Stereo voices = Instance(name, {{"Delay", 0}, {"Width", 0}}).render(leftOnly(impulse(1000)));
        // The right input is silent, so its onset is the voice crossing over: 880 * 0.42 = 370 or
        // 880 * 0.73 = 642.
        EXPECT_NEAR(onsetOf(voices.right), 880 * share, 5) << name;
        // Frame 0 holds the dry impulse and has to be skipped to find the first voice.
        EXPECT_NEAR(onsetOf(std::span(voices.left).subspan(1)), share < 0.5 ? 880 * 0.58 : 880, 2) << name;
    }
}

TEST(Flanger, ItsTapsLieAroundTheDelayWithOppositeSigns) {
    Instance flanger("Flanger", {{"Rate", 0}, {"Delay", 50}, {"Width", 50}});
    flanger.render(Stereo(2048));  // the right LFO rests near its peak
    const std::vector<float> comb = flanger.render(impulse(512)).right;
    // The taps lie 125 frames to either side of 256. Three frames are summed because a fractional
    // delay spreads an impulse over its neighbours.
    EXPECT_NEAR(comb[130] + comb[131] + comb[132], 0.707f, 0.01f);
    EXPECT_NEAR(comb[380] + comb[381] + comb[382], -0.707f, 0.01f);
}

TEST(Flanger, PlaysNoGhostOfTheRingAtShortDelays) {
    for (const char* name : {"Flanger", "Flanger 2", "Flanger Sync"}) {
        Instance flanger(name, {{"Delay", 1}, {"Width", 100}, {"Feedbk", 100}});
        flanger.render(noiseSignal(8192));
        EXPECT_LT(peakOf(lastOf(flanger.render(Stereo(4096)).right, 3000)), 1e-6f) << name;
    }
}

TEST(Phaser, AddsAConstantToItselfAndCutsNotches) {
    for (const char* name : {"Phaser 2", "Phaser Sync"}) {
        Instance phaser(name);
        // Divisions this long practically stop the LFO, so the constant can settle.
        if (phaser.tempo) phaser.setDivisionLengths(1e9f);
        EXPECT_NEAR(phaser.render(Stereo(8192, 1.0f)).left.back(), 1.414f, 0.01f) << name;
    }
    Instance resting("Phaser Sync");
    resting.setDivisionLengths(1e9f);
    // Each of the 14 all-passes, with a coefficient of 0.59, turns this frequency by 180 / 14 degrees.
    EXPECT_LT(resting.dbAt(407.7), -40.0);
    EXPECT_NEAR(Instance("Phaser 1").render(Stereo(8192, 1.0f)).left.back(), 0.707f,
                0.05f);  // formants block it
}
