#include <gtest/gtest.h>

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
    EXPECT_EQ(frames, 884);
}

TEST(Tables, HoldOnePeriodOfAnInvertedSine) {
    EXPECT_EQ(polySineTable[0], 0.0f);
    EXPECT_FLOAT_EQ(polySineTable[2500], -1.0f);
    EXPECT_NEAR(lookupSine(-0.25f), 1.0f, 1e-4f);
    EXPECT_NEAR(analogSineLookup(3.25f), -1.0f, 1e-4f);
}

TEST(FirstOrder, PassesItsOwnSideOfTheSpectrum) {
    FirstOrderLowPass<> low;
    FirstOrderHighPass<> high;
    low.setFrequency(0.1f);
    high.setFrequency(0.1f);
    float lowOut = 0.0f, highOut = 0.0f;
    for (int i = 0; i < 1000; ++i) {
        lowOut = low.process(1.0f);
        highOut = high.process(1.0f);
    }
    EXPECT_NEAR(lowOut, 1.0f, 1e-5f);
    EXPECT_NEAR(highOut, 0.0f, 1e-5f);
}
