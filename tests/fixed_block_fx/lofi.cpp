/*
 * Checks effects that coarsen, filter or shift sound by feeding an Instance constants, noise or
 * sines and measuring what render() returns. Constants and noise expose the quantisation steps
 * directly, while dbAt() and amplitudeAt() look at single frequencies. An Instance keeps its state
 * between renders, so a test that changes a setting halfway holds on to one object.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "tests/fixed_block_fx/Instance.h"
#include "tests/support/Response.h"

TEST(Decimator, TakesANewValueEvery625FramesAtItsDeepest) {
    const Stereo held = Instance("Decimator", {{"Decim", 100}}).render(noiseSignal(6400));
    std::vector<size_t> changes;
    for (size_t n = 1; n < held.size(); ++n)
        if (held.left[n] != held.left[n - 1]) changes.push_back(n);
    // Ten changes fit because 6400 / 625 = 10.24; the first and the last lie nine holds apart, 9 *
    // 625 = 5625 frames.
    ASSERT_EQ(changes.size(), 10u);
    EXPECT_NEAR(changes.back() - changes.front(), 9 * 625, 1);
}

TEST(Decimator, TruncatesToItsBitsAndPassesLoudSamples) {
    // -0.3 * 128 = -38.4 gives -38, where rounding down would give -39, and 0.45 * 8 = 3.6 gives
    // 3, where rounding to nearest would give 4. Frame 0 is still 0, so the value is read from
    // frame 1.
    const struct {
        int32_t bits;
        float input, output;
    } cases[] = {{8, -0.3f, -38 / 128.0f}, {5, 0.45f, 3 / 8.0f}, {32, 1.0f, 1.0f}, {32, -7.3f, -7.3f}};
    for (const auto& c : cases)
        expectWindow(std::span<const float>(
                         Instance("Decimator", {{"BitReduc", c.bits}}).render(Stereo(64, c.input)).left)
                         .first(2),
                     {0.0f, c.output}, 0.0f);
}

TEST(Resampler, RateOpensItsLowpass) {
    EXPECT_NEAR(Instance("Resampler").render(Stereo(2048, 0.5f)).left.back(), 0.5f, 1e-4f);
    EXPECT_LT(Instance("Resampler").dbAt(5000.0), -60.0);
    EXPECT_GT(Instance("Resampler", {{"Rate", 100}}).dbAt(5000.0), -3.0);
}

TEST(FrequencyShifter, ShiftsUpOnOneSideAndDownOnTheOther) {
    for (int sign : {1, -1}) {
        Instance shifter("Frequency Shifter", {{"Frequency", 200 * sign}});
        shifter.set("Async", 500).render(Stereo(1000));
        shifter.set("Async", 0);  // puts the oscillators back into quadrature
        const Stereo shifted = shifter.render(sineWave(1000.0, 88200));
        // With a sign of -1 the two change places: up is 889.75 Hz and down is 1110.25 Hz.
        const double up = 1000.0 + 110.25 * sign, down = 1000.0 - 110.25 * sign;
        EXPECT_NEAR(amplitudeAt(shifted.left, up), 0.25 * 1.5 * 1.25, 0.05);
        EXPECT_GT(inDb(amplitudeAt(shifted.left, up) / amplitudeAt(shifted.left, down)), 25.0);
        EXPECT_GT(inDb(amplitudeAt(shifted.right, down) / amplitudeAt(shifted.right, up)), 25.0);
    }
}

TEST(FrequencyShifter, SidebandGainsActOneBlockLate) {
    const Stereo output = Instance("Frequency Shifter").set("A Gain", 0).render(noiseSignal(128));
    EXPECT_GT(peakOf(std::span(output.left).first(64)), 0.01f);
    EXPECT_EQ(peakOf(lastOf(output.left, 64)), 0.0f);
}

TEST(Samplers, RequantiseAConstant) {
    const struct {
        const char* name;
        float input;
        // The output times 32767. 0.3 gives 9824 = 614 * 16, but 0.1 gives 3276, which is no
        // multiple of 16: quiet input keeps finer steps.
        int word;
    } cases[] = {{"DREX60", 1.0f, 32752}, {"DREX60", -1.0f, -32768},   {"DREX60", 0.1f, 3276},
                 {"DREX60", 0.3f, 9824},  {"DREX3000", -0.5f, -16383}, {"DREX3000", 1.5f, 32767},
                 {"SP1200", 0.5f, 11456}};
    for (const auto& c : cases)
        EXPECT_NEAR(Instance(c.name).render(Stereo(8192, c.input)).right.back() * 32767.0f, c.word,
                    c.name[0] == 'S' ? 16.1 : 0.1)
            << c.name << " " << c.input;
}

TEST(Samplers, HaveTheirResponses) {
    EXPECT_NEAR(Instance("DREX60").dbAt(98.0), 3.0, 0.05);
    EXPECT_NEAR(Instance("DREX60").dbAt(17000.0), 3.0, 0.05);
    EXPECT_NEAR(Instance("DREX3000").dbAt(20700.0, 0.9f), -60.0, 0.1);
}

TEST(Sp1200, PutsOutTwelveBitsOnly) {
    Instance sampler("SP1200");
    EXPECT_EQ(peakOf(sampler.render(Stereo(256)).left), 0.0f);
    for (float sample : sampler.render(noiseSignal(4096, 2.0f)).left)
        ASSERT_EQ(sample, std::round(sample * 32767.0f / 16.0f) * 16.0f / 32767.0f);
}
