/*
 * Steps a phase accumulator at 1000 samples a second and checks the waves it returns, its next
 * phase and where in a step a cycle ended.
 */
#include "engine/blocks/oscillators/Phases.h"

#include <gtest/gtest.h>

using namespace Zel::H3M;

TEST(PhaseAccumulator, ReportsWhereACycleEnded) {
    PhaseAccumulator phase;
    phase.prepare(1000.0f, 0.0f);
    float wrap = -1.0f;
    float saw = 0.0f;
    // Each call reads the phase before it steps: the fourth sees 0.9, steps to 1.2 and leaves 0.2.
    for (int i = 0; i < 4; ++i) saw = phase.nextSaw(300.0f, &wrap);
    EXPECT_NEAR(saw, 2.0f * 0.9f - 1.0f, 1e-5f);
    EXPECT_NEAR(wrap, 0.2f / 0.3f, 1e-5f);  // at 1.2 cycles
    EXPECT_NEAR(phase.getPhase(), 0.2f, 1e-5f);

    EXPECT_NEAR(phase.nextTriangle(9000.0f, nullptr), 0.2f, 1e-5f);
    EXPECT_NEAR(phase.getPhase(), 0.7f, 1e-5f);  // Nyquist at most
}

TEST(PhaseAccumulator, StandsStillAt0Hz) {
    PhaseAccumulator phase;
    phase.prepare(1000.0f, 1.0f);
    float wrap = 0.5f;
    for (int i = 0; i < 3; ++i) phase.nextTriangle(-5.0f, &wrap);
    EXPECT_EQ(phase.getPhase(), 0.0f);
    EXPECT_EQ(wrap, 0.0f);  // not a division by zero
}
