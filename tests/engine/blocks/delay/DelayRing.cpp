/*
 * Pushes a ramp into the ring, so that each value read tells how long ago it was pushed.
 */
#include <gtest/gtest.h>

#include "engine/blocks/delay/DelayRing.h"

using namespace Zel::H3M;

TEST(DelayRing, ReadsAcrossItsEnd) {
    DelayRing ring;
    ring.prepare(100);
    for (int i = 0; i < 250; ++i) ring.push(float(i));
    EXPECT_EQ(ring.read(0.0f), 249.0f);
    for (const float delay : {10.25f, 48.5f, 49.5f, 50.75f, 97.5f}) {
        EXPECT_FLOAT_EQ(ring.read(delay), 249.0f - delay);
        // Twice the value a quarter sample further back: for a delay of 10.25 that is 2 * 238.5 =
        // 477.
        EXPECT_FLOAT_EQ(ring.readSpread(delay), 2.0f * (249.0f - delay - 0.25f));
    }
}

TEST(RampedTap, ReachesANewDelayInTheTimeItWasGiven) {
    DelayRing ring;
    ring.prepare(1000);
    RampedTap tap;
    tap.reset(100);
    float delayed = 0.0f;
    for (int i = 0; i < 2000; ++i) {
        if (i % 32 == 0) tap.aim(ring, 80.5f, 32);
        ring.push(float(i));
        delayed = tap.next(ring);
    }
    // The tap's output is doubled and a quarter sample late, as with readSpread(). Halved, it
    // gives 80.5 + 0.25.
    EXPECT_NEAR(1999.0f - 0.5f * delayed, 80.75f, 1e-3f);
}
