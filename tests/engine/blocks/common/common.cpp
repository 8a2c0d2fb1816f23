/*
 * Checks the small helpers that other blocks build on: the length of a ramp, the sine and semitone
 * tables at points with known values, and the first-order filters once they have settled.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/blocks/common/ChangeRamp.h"
#include "engine/blocks/common/FirstOrder.h"
#include "engine/blocks/common/Tables.h"

using namespace Zel::H3M;

TEST(ChangeRamp, LastsAbout20Milliseconds) {
    ChangeRamp ramp;
    ramp.setSampleRate(44100.0f);
    ramp.start();
    int frames = 0;
    while (ramp.isRunning()) {
        ramp.next();
        ++frames;
    }
    // 20 ms at 44.1 kHz are 882 frames, and the ramp stops two later.
    EXPECT_EQ(frames, 884);
}

TEST(Tables, HoldOnePeriodOfAnInvertedSine) {
    EXPECT_EQ(polySineTable[0], 0.0f);
    // The sine is inverted, so its trough comes after a quarter of the period: entry 2500 means
    // 10000 entries to a period.
    EXPECT_FLOAT_EQ(polySineTable[2500], -1.0f);
    EXPECT_NEAR(lookupSine(-0.25f), 1.0f, 1e-4f);
    // Whole turns drop out: 3.25 reads the same place as 0.25.
    EXPECT_NEAR(analogSineLookup(3.25f), -1.0f, 1e-4f);
}

TEST(Tables, HoldSinesAndSemitones) {
    EXPECT_NEAR(sineAt(7.25f), 1.0f, 1e-6f);
    EXPECT_NEAR(sineAt(0.6f), std::sin(2.0 * M_PI * 0.6), 1e-5);
    // An integer phase takes 2^32 as one turn, so 0xC0000000 is three quarters of it, where this
    // sine is at -1.
    EXPECT_NEAR(sineAt(0xC0000000u), -1.0f, 1e-6f);
    EXPECT_FLOAT_EQ(semitoneRatio(-12.0f), 0.5f);
    EXPECT_NEAR(semitoneRatio(7.5f), std::exp2(7.5 / 12.0), 1e-6);
}

TEST(FirstOrder, PassesItsOwnSideOfTheSpectrum) {
    FirstOrderLowPass<> low;
    FirstOrderHighPass<> high;
    low.setFrequency(0.1f);
    high.setFrequency(0.1f);
    float lowOut = 0.0f, highOut = 0.0f;
    // A constant input held until both filters have settled: the low-pass lets it through and the
    // high-pass removes it.
    for (int i = 0; i < 1000; ++i) {
        lowOut = low.process(1.0f);
        highOut = high.process(1.0f);
    }
    EXPECT_NEAR(lowOut, 1.0f, 1e-5f);
    EXPECT_NEAR(highOut, 0.0f, 1e-5f);
}
