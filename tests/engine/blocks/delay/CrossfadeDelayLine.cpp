/*
 * Feeds a rising ramp through the delay line, so that the input minus the output is the delay
 * being heard, and checks how it changes, how steady it stays and what is left after a second
 * prepare().
 */
#include "engine/blocks/delay/CrossfadeDelayLine.h"

#include <gtest/gtest.h>

using namespace Zel::H3M;

TEST(CrossfadeDelayLine, TakesANewDelayEvery20Milliseconds) {
    CrossfadeDelayLine line;
    line.prepare(1000.0f, 3.0f);  // a fade lasts 20 samples
    float sample = 0.0f, previous = 0.0f;
    for (int i = 0; i < 5000; ++i) previous = line.process(++sample, 50.0f);
    EXPECT_NEAR(previous, sample - 50.0f, 1e-2f);
    for (int i = 0; i < 100; ++i) {
        // The line holds 3 s, or 3000 samples, so it limits a delay of 7000 to 2999. Fading there
        // from 50 within 20 samples moves the output by about 150 a sample, which the limit of 200
        // allows.
        const float y = line.process(++sample, 7000.0f);
        ASSERT_GT(y, previous - 200.0f) << i;  // moves smoothly, never jumps
        previous = y;
    }
    EXPECT_NEAR(previous, sample - 2999.0f, 1e-2f);  // all that it holds
}

TEST(CrossfadeDelayLine, KeepsAFractionalDelaySteadyAroundItsEnd) {
    CrossfadeDelayLine line;
    line.prepare(1000.0f, 0.1f);
    line.clear();
    float sample = 0.0f;
    for (int i = 0; i < 1000; ++i) {
        const float y = line.process(++sample, 30.5f);
        // The first 100 frames fill the line.
        if (i > 100) {
            ASSERT_NEAR(y, sample - 30.0f, 1e-3f) << i;
        }
    }
}

TEST(CrossfadeDelayLine, SurvivesBeingShortened) {
    CrossfadeDelayLine line;
    line.prepare(1000.0f, 3.0f);
    for (int i = 0; i < 100; ++i) line.process(1.0f, 2500.0f);
    line.prepare(1000.0f, 0.1f);
    // The old delay of 2500 lies far outside the 100 samples that are left. The zero shows that
    // none of the earlier ones is heard.
    EXPECT_EQ(line.process(1.0f, 50.0f), 0.0f);
}
