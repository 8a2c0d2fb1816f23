/*
 * Measures the band splitters with tones. The two bands of the crossover must keep the power of
 * the input at a range of corners, and the halfband filter must pass the lower half of the
 * spectrum and reject the upper.
 */
#include <gtest/gtest.h>

#include "engine/blocks/filters/AllpassCrossover.h"
#include "engine/blocks/filters/PolyphaseHalfband.h"
#include "tests/support/Response.h"

using namespace Zel::H3M;

TEST(AllpassCrossover, BandsAddUpInPower) {
    for (const double fraction : {0.01, 0.1, 0.5, 0.9}) {
        for (const double frequency : {0.002, 0.005, 0.05, 0.25, 0.45}) {
            AllpassCrossover low, high;
            low.setFrequency(fraction);
            high.setFrequency(fraction);
            const double l = gainAt(frequency, [&](float x) { return float(low.lowBand(x)); });
            const double h = gainAt(frequency, [&](float x) { return float(high.split(x).high); });
            EXPECT_NEAR(l * l + h * h, 1.0, 1e-3) << fraction << " " << frequency;
            if (frequency * 2 < fraction / 4) {
                EXPECT_GT(l, 0.999);
            }
            // The corner is a fraction of half the sample rate but the tone a fraction of the
            // whole, hence the factor of 2. Doubling is exact in binary, so 0.05 * 2 does equal
            // 0.1 here. At the corner both bands have half the power, -3.01 dB.
            if (frequency * 2 == fraction) {
                EXPECT_NEAR(inDb(l), -3.01, 0.02);
            }
        }
    }
}

TEST(PolyphaseHalfband, KeepsTheLowerHalf) {
    const auto gain = [](double frequency) {
        PolyphaseHalfband filter;
        return gainAt(frequency, [&](float x) { return filter.process(x); });
    };
    // The pass band has a gain of 2, so 1.414 at a quarter of the rate is 3 dB below it.
    EXPECT_NEAR(gain(0.05), 2.0, 0.001);
    EXPECT_NEAR(gain(0.25), 1.414, 0.01);
    EXPECT_LT(inDb(gain(0.45)), -30.0);
}
