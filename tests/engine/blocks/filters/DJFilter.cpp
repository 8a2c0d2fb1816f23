/*
 * Plays sines and constant signals through a filter with a single knob, which goes from low-pass
 * through neutral to high-pass. The tests feed it one stereo frame at a time, in place, and look
 * at the left channel. They compare the settled level with a table, and check that the filter
 * recovers after being closed, makes no jumps when the knob does, and stays bounded with full
 * resonance.
 */
#include "engine/blocks/filters/DJFilter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

using namespace Zel::H3M;

namespace {

constexpr float rate = 44100.0f;

// Runs a sine for some seconds and returns the largest value of the last tenth of a second.
float level(DJFilter& filter, float frequency, float seconds = 1.0f) {
    float peak = 0.0f;
    const auto frames = int32_t(seconds * rate);
    for (int32_t i = 0; i < frames; ++i) {
        float left = std::sin(2.0f * std::numbers::pi_v<float> * frequency / rate * float(i)), right = -left;
        float* channels[] = {&left, &right};
        filter.process(channels, channels, 1);
        if (i >= frames - int32_t(0.1f * rate)) peak = std::max(peak, std::abs(left));
    }
    return peak;
}

}  // namespace

TEST(DJFilter, TurnsFromLowpassToHighpass) {
    // A quarter and three quarters of the way both put the corner at 1094 Hz, where the gain is
    // 0.7. A decade into the stop band it is 0.01, as two poles give. Knob 0 shuts out even 30 Hz,
    // while knob 1 still passes 17414 Hz at 0.7.
    const struct {
        float knob, frequency, gain;
    } cases[] = {
        {0.25f, 1094.0f, 0.7f}, {0.25f, 100.0f, 1.0f},  {0.25f, 10940.0f, 0.01f},
        {0.5f, 5000.0f, 1.0f},  {0.75f, 1094.0f, 0.7f}, {0.75f, 10940.0f, 1.0f},
        {0.75f, 109.4f, 0.01f}, {1.0f, 17414.0f, 0.7f}, {0.0f, 30.0f, 0.0f},
    };
    for (const auto& [knob, frequency, gain] : cases) {
        DJFilter filter;
        filter.prepare(rate);
        filter.setPosition(knob);
        EXPECT_NEAR(level(filter, frequency), gain, 0.02f) << knob << ", " << frequency << " Hz";
    }
}

TEST(DJFilter, RingsWithResonance) {
    DJFilter filter;
    filter.setPosition(0.25f);
    filter.setResonance(1.0f);
    // Without resonance the gain here is 0.7, as in the table above.
    EXPECT_NEAR(level(filter, 1094.0f), 3.0f, 0.05f);
}

TEST(DJFilter, SoundsAgainAfterItWasClosed) {
    DJFilter filter;
    filter.setPosition(0.75f);
    level(filter, 5000.0f);
    filter.setPosition(0.0f);
    // The peak is taken from the last tenth of a second, after the filter has had time to close,
    // so it can be exactly zero.
    EXPECT_EQ(level(filter, 5000.0f), 0.0f);
    filter.setPosition(0.75f);
    EXPECT_NEAR(level(filter, 5000.0f), 1.0f, 0.05f);

    filter.setPosition(0.0f);
    // With this on, the closed position lets through the 30 Hz that it silences by default.
    filter.setKeepLevelAtEnds(true);
    EXPECT_GT(level(filter, 30.0f), 0.9f);
}

TEST(DJFilter, NeverClicks) {
    DJFilter filter;
    // The input is a constant 1, so a step in the output can only come from the filter. The last
    // value is kept from one knob position to the next, so the moment of the change is checked
    // too.
    float before = 1.0f;
    for (float knob : {0.5f, 0.0f, 0.5f, 1.0f, 0.0f, 0.2f, 0.9f, 0.5f}) {
        filter.setPosition(knob);
        for (int i = 0; i < 20000; ++i) {
            float left = 1.0f, right = 1.0f;
            float* channels[] = {&left, &right};
            filter.process(channels, channels, 1);
            ASSERT_NEAR(left, before, 0.02f) << "knob " << knob << ", sample " << i;
            before = left;
        }
    }
}

TEST(DJFilter, StaysStableAtLowRates) {
    DJFilter filter;
    filter.prepare(22050.0f);
    filter.setResonance(1.0f);
    filter.setPosition(0.49f);
    // Three seconds let a slow growth build up. The limit leaves some room above the gain of 3
    // that full resonance has at the corner.
    EXPECT_LT(level(filter, 3000.0f, 3.0f), 4.0f);
}
