#include "engine/blocks/delay/GlidingTaps.h"

#include <gtest/gtest.h>

using namespace Zel::H3M;

// Back and forth, and down to where a run is a single frame.
TEST(GlidingTaps, MoveWithoutAClickAndArriveExactly) {
    constexpr float step = 0.03f;  // radians
    DelayRing ring;
    ring.prepare(6000);
    GlidingTaps<1> taps;
    taps.set(0, 3000);
    taps.prepare(44100.0f);
    int32_t time = 0;
    float before = 0.0f, last = 0.0f;
    for (const auto& [delay, seconds] : {std::pair{3000, 0.2f}, {5000, 0.1f}, {400, 0.3f}, {0, 3.0f}}) {
        taps.set(0, delay);
        for (const int32_t end = time + int32_t(seconds * 44100.0f); time < end;) {
            float ahead[64], input[64];
            const int32_t frames = std::min(taps.getLongestRun(), 64);
            taps.readAhead(0, ring, ahead, frames);
            for (int32_t i = 0; i < frames; ++i) {
                input[i] = std::sin(step * float(time + i));
                // A sine that is played up to half as fast again.
                if (time > 6000) {
                    ASSERT_LT(std::abs(ahead[i] - 2.0f * last + before), 0.003f) << time + i;
                }
                before = std::exchange(last, ahead[i]);
            }
            ring.pushRun(input, frames);
            taps.advance(frames);
            time += frames;
        }
    }
    EXPECT_FLOAT_EQ(last, std::sin(step * float(time - 2)));
}
