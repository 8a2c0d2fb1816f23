/*
 * Feeds a constant to a low-pass and a high-pass with the same corner, which must settle at the
 * input and at zero.
 */
#include <gtest/gtest.h>

#include "engine/blocks/filters/FirstOrder.h"

using namespace Zel::H3M;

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
