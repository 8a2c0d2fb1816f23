#include <gtest/gtest.h>

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ChangeRamp.h"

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

TEST(BlockSmoother, ReachesItsTargetAndRests) {
    BlockSmoother smoother;
    smoother.set(1.0f);
    int blocks = 0;
    while (smoother.beginChange(1.0f / 512.0f)) {
        EXPECT_FLOAT_EQ(smoother.at(511), smoother.get() + 512.0f * smoother.getStep());
        smoother.advance(256);
        ++blocks;
    }
    EXPECT_EQ(smoother.get(), 1.0f);
    EXPECT_NEAR(blocks, 12, 1);
}
