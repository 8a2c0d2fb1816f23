/*
 * Checks a band of an equaliser that changes its settings while sound plays. The helper builds a
 * band whose first setting applies at once; later settings are deferred, taken up at the end of a
 * block and then ramped. The tests measure the settled spectrum, then look for clicks and thumps
 * during changes, and compare the five-channel path and the drawn curve with the stereo path. The
 * smoothed gain at the end is tested in the same way.
 */
#include "engine/blocks/filters/EQBand.h"

#include <gtest/gtest.h>

#include <array>
#include <vector>

#include "engine/blocks/smoothing/SmoothedGain.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/Response.h"

using namespace Zel::H3M;

namespace {
constexpr float rate = 48000.0f;
constexpr int block = 32;

// Deferral is off for the first setting, so that the band starts at its target, and then on, so
// that later calls to setBand ramp. The band takes its frequency as a fraction of half the sample
// rate: 1000 Hz becomes 2000 / 48000 = 0.0417.
EQBand makeBand(float hz, float damping, float gain, int32_t type, bool active = true) {
    EQBand band;
    band.prepare(rate);
    band.setDeferred(false);
    band.setBand(2 * hz / rate, damping, gain, type, active);
    band.setDeferred(true);
    return band;
}

// The band is copied, so measuring at one frequency doesn't affect the next.
double gainOf(EQBand band, double hz) {
    return gainAt(hz / rate, [&](float x) {
        float left = x, right = x;
        band.processStereo(&left, &right, 1);
        return left;
    });
}

// The largest step of the slope between samples: a click stands out from a smooth tone.
float roughness(const std::vector<float>& sound) {
    float largest = 0;
    for (size_t i = 2; i < sound.size(); ++i) {
        // This is the second difference. A straight line gives 0 whatever its slope, while a jump
        // from 0 to 0.1 gives 0.1.
        largest = std::max(largest, std::abs(sound[i] - 2 * sound[i - 1] + sound[i - 2]));
    }
    return largest;
}
}  // namespace

TEST(EQBand, TypesShapeTheSpectrum) {
    // Damping is the inverse of Q, so 1.4142 matches a Q of 0.7071 and gives the same decibels as
    // the plain filter section. Off must stay flat although it is given a gain of 12 dB.
    const struct {
        const char* name;
        int32_t type;
        float damping, gain;
        double lowDb, centreDb, highDb;  // at 20 Hz, 1 kHz and 20 kHz
    } cases[] = {
        {"first-order low-pass", EQBand::FirstOrderLowpass, 1, 0, 0, -3.01, -35.1},
        {"first-order high-pass", EQBand::FirstOrderHighpass, 1, 0, -34.0, -3.01, 0},
        {"low-pass", EQBand::Lowpass, 1.4142f, 0, 0, -3.01, -70.2},
        {"high-pass", EQBand::Highpass, 1.4142f, 0, -68.0, -3.01, 0},
        {"boost", EQBand::Bell, 0.5f, 12, 0, 12, 0},
        {"cut", EQBand::Bell, 0.5f, -12, 0, -12, 0},
        {"low shelf", EQBand::LowShelf, 1.4142f, 12, 12, 6, 0},
        {"high shelf", EQBand::HighShelf, 1.4142f, 12, 0, 6, 12},
        {"off", EQBand::Off, 1, 12, 0, 0, 0},
        {"a bell too small to hear", EQBand::Bell, 1, 0.05f, 0, 0, 0},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        const EQBand band = makeBand(1000, test.damping, test.gain, test.type);
        EXPECT_NEAR(inDb(gainOf(band, 20)), test.lowDb, 0.1);
        EXPECT_NEAR(inDb(gainOf(band, 1000)), test.centreDb, 0.1);
        EXPECT_NEAR(inDb(gainOf(band, 20000)), test.highDb, 0.1);
    }
}

TEST(EQBand, ChangesRampFromTheNextBlockAndWaitForEachOther) {
    EQBand band = makeBand(1000, 1, 0, EQBand::Off);
    std::array<float, block> left, right;
    // Both sides get the same constant with opposite signs, so the output shows the gain of a low
    // shelf directly. The last sample of the block is returned.
    const auto play = [&](float x) {
        left.fill(x);
        right.fill(-x);
        band.processStereo(left.data(), right.data(), block);
        return left.back();
    };
    band.setBand(0.5f, 1, 12, EQBand::LowShelf, true);
    EXPECT_FALSE(band.isIdle());
    EXPECT_EQ(play(1), 1.0f);  // the change is applied at the end of a block

    // This arrives while the first change is still under way. It must wait and not replace the
    // first, which the peak below proves.
    band.setBand(0.5f, 1, -12, EQBand::LowShelf, true);
    float loudest = 0;
    int blocks = 0;
    // The limit of 200 blocks ends the test if the band never comes to rest.
    while (!band.isIdle() && blocks < 200) {
        const float now = play(1);
        EXPECT_LT(std::abs(now - left.front()), 0.5f);
        loudest = std::max(loudest, now);
        ++blocks;
    }
    EXPECT_NEAR(loudest, 3.98f, 0.1f);  // the first change was reached, then the second
    // Two ramps of 20 ms, one after the other, take 0.04 s: 1920 frames, or 60 blocks of 32.
    EXPECT_NEAR(blocks * block / rate, 0.04f, 0.003f);
    // The ramp is over, but the filter's own state still needs some time to settle at -12 dB, a
    // gain of 0.251.
    for (int i = 0; i < 100; ++i) play(1);
    EXPECT_NEAR(left.back(), 0.251f, 0.001f);
    EXPECT_EQ(right.back(), -left.back());
}

TEST(EQBand, NoTypeClicksWhenItIsSwitchedOrTuned) {
    // The loop relies on the order of the types: Off comes last, after those that filter.
    for (int32_t type = EQBand::FirstOrderLowpass; type < EQBand::Off; ++type) {
        // A narrow boost rings long after the 20 ms in which it is switched off.
        const float damping = type == EQBand::Bell ? 0.1f : 1.0f;
        EQBand band = makeBand(60, damping, 18, type);
        std::vector<float> sound;
        for (int i = 0; i < 3000; ++i) {
            // In turn the band is switched off, switched on, moved down to 30 Hz and moved back to
            // 60 Hz. The value 120 / rate stands for 60 Hz, as the fraction is of half the rate.
            if (i == 1000) band.setBand(120 / rate, damping, 18, type, false);
            if (i == 1500) band.setBand(120 / rate, damping, 18, type, true);
            if (i == 2000) band.setBand(60 / rate, damping, 18, type, true);
            if (i == 2500) band.setBand(120 / rate, damping, 18, type, true);
            std::array<float, block> left, right;
            // A period of 60 Hz is 800 samples at this rate, so the remainder keeps the sine's
            // argument small and precise without breaking the tone.
            for (int k = 0; k < block; ++k)
                left[k] = right[k] = 0.1f * std::sin(2 * 3.14159265f * 60 / rate * ((i * block + k) % 800));
            band.processStereo(left.data(), right.data(), block);
            sound.insert(sound.end(), left.begin(), left.end());
        }
        // The tone itself, boosted by 18 dB to 0.79, has a largest second difference of (2 * pi *
        // 60 / 48000)^2 * 0.79 = 4.9e-5. The limit is about twice that, so even a small click
        // fails.
        EXPECT_LT(roughness(sound), 1e-4f) << "type " << type;
    }
}

// Low cuts of 18 and 24 dB, which are made of two bands, jump while a low tone plays.
TEST(EQBand, LowsDontThumpWhenItsFrequencyJumps) {
    constexpr struct {
        int32_t type;
        float damping;
    } slopes[][2] = {{{EQBand::FirstOrderHighpass, 1.414f}, {EQBand::Highpass, 1.111f}},
                     {{EQBand::Highpass, 1.847759f}, {EQBand::Highpass, 0.765367f}}};
    for (const auto& cuts : slopes) {
        for (const auto& [from, to] : {std::pair{100.0f, 30.0f}, {400.0f, 20.0f}, {20.0f, 400.0f}}) {
            EQBand bands[] = {makeBand(from, cuts[0].damping, 0, cuts[0].type),
                              makeBand(from, cuts[1].damping, 0, cuts[1].type)};
            float loudest = 0.0f;
            for (int i = 0; i < 1000; ++i) {
                std::array<float, block> left, right;
                // 1200 samples are two full periods of 80 Hz, so the tone runs on without a seam.
                for (int k = 0; k < block; ++k)
                    left[k] = right[k] =
                        std::sin(2 * 3.14159265f * 80 / rate * float((i * block + k) % 1200));
                // The bands work in series on the same buffers. Both get their new frequency
                // within block 500, each just before it processes that block.
                for (int band = 0; band < 2; ++band) {
                    if (i == 500)
                        bands[band].setBand(2 * to / rate, cuts[band].damping, 0, cuts[band].type, true);
                    bands[band].processStereo(left.data(), right.data(), block);
                }
                for (const float y : left) loudest = std::max(loudest, std::abs(y));
            }
            // The tone has an amplitude of 1, so the jump may add a quarter at the most.
            EXPECT_LT(loudest, 1.25f) << from << " to " << to;
        }
    }
}

TEST(EQBand, FiveChannelsSoundLikeTwo) {
    // The second band is a copy, so both start with the same settings and state. The change to a
    // shelf is deferred, so the 50 blocks cover the bell, the ramp and the settled shelf.
    EQBand two = makeBand(1000, 1, 12, EQBand::Bell), five = two;
    two.setBand(0.1f, 1, -12, EQBand::HighShelf, true);
    five.setBand(0.1f, 1, -12, EQBand::HighShelf, true);
    std::array<std::array<float, block>, 5> surround;
    std::array<float, block> left, right;
    float* channels[5];
    for (int i = 0; i < 50; ++i) {
        // Multiplying by 7919 and taking the remainder scatters the samples between -1 and 0.998
        // and repeats the same way in a new run: n = 1 gives 919 * 0.002 - 1 = 0.838.
        for (int k = 0; k < block; ++k)
            left[k] = right[k] = float((i * block + k) * 7919 % 1000) * 0.002f - 1;
        for (int channel = 0; channel < 5; ++channel) {
            surround[channel] = left;
            channels[channel] = surround[channel].data();
        }
        // The guard watches both ways of processing, and it must count no violations by the time
        // they are done.
        RealtimeGuard guard;
        two.processStereo(left.data(), right.data(), block);
        five.processFive(channels, block);
        EXPECT_EQ(guard.violations(), 0);
        for (const auto& channel : surround) ASSERT_EQ(channel, left);
    }
}

TEST(EQBand, DrawsTheCurveOfTheBandAtTwiceTheRate) {
    const float points[] = {0.25f, 0.5f};
    float magnitudes[2] = {};
    // An inactive band returns false and leaves the array as it was.
    EXPECT_FALSE(makeBand(12000, 1.4142f, 0, EQBand::Lowpass, false).getMagnitudes(points, magnitudes, 1));
    EXPECT_EQ(magnitudes[1], 0.0f);
    ASSERT_TRUE(makeBand(12000, 1.4142f, 0, EQBand::Lowpass).getMagnitudes(points, magnitudes, 1));
    // The points 0.25 and 0.5 are 6 and 12 kHz. A 12 kHz band at 96 kHz has the same shape as a 6
    // kHz band at 48 kHz heard an octave lower, so the curve can be compared with real sound at 3
    // and 6 kHz.
    const EQBand half = makeBand(6000, 1.4142f, 0, EQBand::Lowpass);
    EXPECT_NEAR(magnitudes[0], gainOf(half, 3000), 1e-3);
    EXPECT_NEAR(magnitudes[1], gainOf(half, 6000), 1e-3);
}

TEST(SmoothedGain, RampsToItsGain) {
    SmoothedGain gain;
    gain.prepare(rate);
    // -6.0206 dB is a gain of 0.5. The 40 blocks last 26.7 ms, enough for the ramp to end. The
    // first sample must still have the old gain of 1, and a sudden change to 0.5 would break the
    // limit on roughness.
    gain.setGainDb(-6.0206f);
    std::array<float, block> left, right, ones;
    ones.fill(1);
    std::vector<float> sound;
    for (int i = 0; i < 40; ++i) {
        gain.processStereo(ones.data(), ones.data(), left.data(), right.data(), block);
        sound.insert(sound.end(), left.begin(), left.end());
    }
    EXPECT_EQ(sound.front(), 1.0f);
    EXPECT_NEAR(sound.back(), 0.5f, 1e-5f);
    EXPECT_LT(roughness(sound), 0.002f);
    EXPECT_TRUE(gain.isIdle());
}
