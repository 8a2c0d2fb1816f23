/*
 * Checks the designs of a second-order filter section and the ways it can be run: sample by
 * sample, in stereo with smoothed coefficients, and as a first-order or one-pole section. Gains
 * are measured by playing tones through a copy of the filter and compared with known values. In
 * the design calls the last argument decides whether a design applies at once (true) or is
 * approached by the smoothed path (false). The tests of stability drive the filter with square
 * waves or a sine and bound its peak.
 */
#include "engine/blocks/filters/Biquad.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "tests/support/Response.h"

using namespace Zel::H3M;

namespace {
constexpr float rate = 48000.0f;

// The filter is taken by value, so a measurement runs on its own copy and leaves no state behind
// for the next one.
double gainOf(Biquad filter, double hz) {
    return gainAt(hz / rate, [&](float x) { return filter.process(x); });
}
}  // namespace

TEST(Biquad, DesignsHaveTheirGainsWhereTheyShould) {
    constexpr float amplitude = 2.0f;  // 12 dB
    // The bilinear transform bends the slopes near half the sample rate. At 20 kHz the low-pass
    // has tan(pi * 20/48) / tan(pi * 1/48) = 56.9 instead of 20, which is -70.2 dB for two poles
    // and -35.1 dB for one. A shelf has half its decibels at its corner: 6.02 of 12.04.
    const struct {
        const char* name;
        void (*design)(Biquad&);
        double lowDb, centreDb, highDb;  // at 20 Hz, 1 kHz and 20 kHz
    } cases[] = {
        {"low-pass", [](Biquad& b) { b.setLowpass(1000, 0.7071f, 1, rate, true); }, 0, -3.01, -70.2},
        {"high-pass", [](Biquad& b) { b.setHighpass(1000, 0.7071f, 1, rate, true); }, -68.0, -3.01, 0},
        {"band-pass", [](Biquad& b) { b.setBandpass(1000, 2, 1, rate, true); }, -40.0, 0, -41.1},
        {"peak", [](Biquad& b) { b.setPeak(1000, amplitude, 2, 1, rate, true); }, 0, 12.04, 0},
        {"low shelf", [](Biquad& b) { b.setLowShelf(1000, amplitude, 0.7071f, 1, rate, true); }, 12.04, 6.02,
         0},
        {"high shelf", [](Biquad& b) { b.setHighShelf(1000, amplitude, 0.7071f, 1, rate, true); }, 0, 6.02,
         12.04},
        {"first-order low-pass", [](Biquad& b) { b.setFirstOrderLowpass(1000, rate, true); }, 0, -3.01,
         -35.1},
        {"first-order high-pass", [](Biquad& b) { b.setFirstOrderHighpass(1000, rate, true); }, -34.0, -3.01,
         0},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        Biquad filter;
        test.design(filter);
        EXPECT_NEAR(inDb(gainOf(filter, 20)), test.lowDb, 0.1);
        EXPECT_NEAR(inDb(gainOf(filter, 1000)), test.centreDb, 0.1);
        EXPECT_NEAR(inDb(gainOf(filter, 20000)), test.highDb, 0.1);
        // The magnitude worked out from the coefficients must agree with the one measured on a
        // tone.
        EXPECT_NEAR(filter.getMagnitude(1000 / rate), gainOf(filter, 1000), 1e-3);
    }
}

TEST(Biquad, SmoothsToADesignWithoutReset) {
    Biquad filter;
    filter.setLowpass(1000, 0.7f, 1, rate, true);
    float left = 0, right = 0;
    // A constant input settles at the gain for zero frequency, which is 1 for this low-pass, so
    // the output can be read off directly.
    for (int i = 0; i < 2000; ++i) filter.processStereoSmoothed(1, -1, left, right);
    EXPECT_NEAR(left, 1.0f, 1e-4f);
    EXPECT_EQ(right, -left);

    filter.setLowpass(1000, 0.7f, 0.5f, rate, false);
    // The new design has half the gain, yet one sample later the output is still near 1, since the
    // coefficients have barely moved. A jump would show here.
    filter.processStereoSmoothed(1, -1, left, right);
    EXPECT_NEAR(left, 1.0f, 1e-3f);
    for (int i = 0; i < 10000; ++i) filter.processStereoSmoothed(1, -1, left, right);
    EXPECT_NEAR(left, 0.5f, 1e-3f);
    // The plain path goes on from the coefficients and state that the smoothed path left, so it
    // must hold the same 0.5.
    EXPECT_NEAR(filter.process(1), 0.5f, 1e-3f);
}

// The margin between a low filter and an unstable one is small.
TEST(Biquad, StaysStableAfterSmoothingBetweenLowFrequencies) {
    constexpr float highRate = 96000.0f;
    Biquad filter;
    filter.setHighpass(15, 0.7f, 1, highRate, true);
    filter.setHighpass(50, 0.7f, 1, highRate, false);
    float peak = 0.0f;
    // Two seconds at 96 kHz give a slowly growing output time to show. The input is a square wave
    // of 200 samples, or 480 Hz.
    for (int i = 0; i < 192000; ++i) {
        float left = i % 200 < 100 ? 0.5f : -0.5f, right = 0.0f;
        filter.processStereoSmoothed(left, right, left, right);
        peak = std::max(peak, std::abs(left));
    }
    EXPECT_LT(peak, 2.0f);
}

TEST(Biquad, RisesFromLowFrequenciesWithoutABurst) {
    for (const auto design : {&Biquad::setLowpass, &Biquad::setHighpass}) {
        Biquad filter;
        (filter.*design)(20.0f, 0.7071f, 1.0f, rate, true);
        for (int i = 0; i < 96000; ++i) {
            // After a second at 20 Hz the corner jumps to 10 kHz while a tone of about 38 Hz plays
            // on, so the filter is full of low-frequency signal when its coefficients start to
            // move.
            if (i == 48000) (filter.*design)(10000.0f, 0.7071f, 1.0f, rate, false);
            float left = std::sin(0.005f * float(i)), right = left;
            filter.processStereoSmoothed(left, right, left, right);
            ASSERT_LT(std::abs(left), 3.0f) << i;
        }
    }
}

TEST(Biquad, CopiesTheResponseButNotTheSideThatAOnePoleSectionPasses) {
    Biquad high, copy;
    high.setOnePoleHighpass(1000, rate, true);
    copy.setOnePoleLowpass(5000, rate, true);
    // The copy takes over the 1000 Hz corner but remains a low-pass. A low-pass and a high-pass of
    // the same one-pole corner add up to their input, so the sum is 1; with the old corner of 5000
    // Hz it would not be.
    copy.copyFrom(high, true);
    EXPECT_NEAR(high.processOnePole(1) + copy.processOnePole(1), 1.0f, 1e-6f);
}

TEST(Biquad, OpensToFlat) {
    Biquad filter;
    filter.setFirstOrderLowpass(1000, rate, true);
    // An amount of 0 leaves the design as it was, 3 dB down at its corner. An amount of 1 gives a
    // gain of 1 even at 20 kHz, where this low-pass would be 35 dB down.
    filter.blendToFlat(0);
    EXPECT_NEAR(filter.getMagnitude(1000 / rate), 0.7071f, 1e-3f);
    filter.blendToFlat(1);
    EXPECT_NEAR(filter.getMagnitude(20000 / rate), 1.0f, 1e-6f);
}

TEST(Biquad, StaysStableWithFrequenciesBeyondTheSampleRate) {
    for (const float sampleRate : {22050.0f, 32000.0f}) {
        Biquad lowpass, firstOrder, onePole;
        // 20 kHz lies above half of both rates, 11025 and 16000 Hz, so the designs have to cope
        // with a corner they cannot represent.
        lowpass.setLowpass(20000, 0.7f, 1, sampleRate, true);
        firstOrder.setFirstOrderLowpass(20000, sampleRate, true);
        onePole.setOnePoleLowpass(20000, sampleRate, true);
        float y = 0;
        for (int i = 0; i < 20000; ++i) {
            const float x = i % 7 < 3 ? 1.0f : -1.0f;
            y = std::max({y, std::abs(lowpass.process(x)), std::abs(firstOrder.processFirstOrder(x)),
                          std::abs(onePole.processOnePole(x))});
        }
        EXPECT_LT(y, 2.0f) << sampleRate;
    }
}
