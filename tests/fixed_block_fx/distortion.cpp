/*
 * Checks the distortions from the inside out: first the clipping curves and the oversampling
 * low-pass by themselves, then whole effects by name. Two kinds of signal do most of the work.
 * Loud notes show that harmonics are added within bounds, and very quiet ones stay below the bends
 * of the curves, so the effect acts as a linear filter whose gain can be calculated.
 */
#include <gtest/gtest.h>

#include "fixed_block_fx/common/SoftClip.h"
#include "fixed_block_fx/distortion/KneeClipper.h"
#include "tests/fixed_block_fx/Instance.h"
#include "tests/support/Response.h"

using namespace Zel::FixedBlock;

TEST(Clippers, FollowTheirCurves) {
    std::vector<float> samples = {0.75f, 1.0f, 2.0f, -0.65f, -1.25f, -3.0f};
    asymmetricSoftClip(samples);
    expectWindow(samples, {0.75f, 0.92188f, 0.9502f, -0.65f, -0.95003f, -0.9503f});
    // A sample this small becomes exactly zero instead of passing through.
    EXPECT_EQ(asymmetricSoftClip(1e-17f), 0.0f);

    OversampledBlock block = {Frame{0.2375f, 1.0f}, Frame{-0.2f, -0.4f}, Frame{-1.0f, 0.25f}};
    // The first pair is for positive samples, the second for negative ones: a level and the share
    // of it that the knee takes up. The knees begin at 0.25 * 0.95 = 0.2375 and 0.4 * 0.5 = 0.2,
    // and up to there samples pass unchanged. Far above, the curve is nearly flat: 1 gives 0.251
    // and -1 gives -0.401.
    KneeClipper({0.25f, 0.05f}, {0.4f, 0.5f})(block);
    expectWindow(samplesOf(block).first(6), {0.2375f, 0.251f, -0.2f, -0.35005f, -0.401f, 0.24688f});
}

TEST(OversamplingLowpass, HasItsResponse) {
    for (auto [hz, db] : {std::pair{100.0, 0.0}, {10000.0, 2.2}, {16000.0, -0.6}, {44100.0, -31.5}}) {
        OversamplingLowpass lowpass;
        OversampledBlock block = {};
        size_t n = 0;
        // Adapts a filter that takes whole blocks to a probe that sends single samples. Each call
        // takes out the result of the previous block and puts its input in the same place; a full
        // block is then filtered. The delay does not alter the measured gain.
        const auto delayedByABlock = [&](float x) {
            const float y = block[n][1];
            block[n] = Frame{0.0f, x};
            if (++n % block.size() == 0) lowpass.filterOversampledBlock(block);
            n %= block.size();
            return y;
        };
        EXPECT_NEAR(inDb(gainAt(hz / 176400.0, delayedByABlock)), db, 0.1) << hz;
    }
}

TEST(Distortions, KeepSilenceAndAddHarmonicsToANote) {
    for (const char* name : {"Distortion Fuzz", "Distortion Overdrive", "Distortion Amp", "Distortion Custom",
                             "Distortion Grimey"}) {
        Instance distortion(name);
        // Silence comes first, while the instance has no earlier sound that could still ring.
        EXPECT_EQ(peakOf(distortion.render(Stereo(512)).left), 0.0f) << name;
        const Stereo note = distortion.render(sineWave(441.0, 8000));
        EXPECT_GT(amplitudeAt(note.left, 3 * 441.0), 0.1 * amplitudeAt(note.left, 441.0)) << name;
        EXPECT_GT(peakOf(note.left), 0.1f) << name;
        EXPECT_LT(peakOf(note.left), 2.0f) << name;
    }
}

TEST(Distortions, QuietSoundsPassAtTheGainOfDriveAndOutput) {
    // Even at 32.5 times, an amplitude of 0.001 reaches just 0.0325, far below the bends. The
    // expected gain is 32.5 * 0.5 = 16.25, or 24.2 dB.
    EXPECT_NEAR(Instance("Distortion Custom").dbAt(1000.0, 1e-3f), inDb(32.5 * 0.5), 0.2);
    EXPECT_NEAR(Instance("Distortion Grimey").dbAt(1000.0, 1e-3f), inDb(32.5 * 0.5), 0.2);
    // Their band-pass has a Q of 0.875 at 949 Hz.
    EXPECT_NEAR(Instance("Distortion Overdrive").dbAt(949.0, 1e-3f), inDb(32.25 * 0.875 * 0.875 / 2.66), 0.5);
    EXPECT_NEAR(Instance("Distortion Amp").dbAt(949.0, 1e-3f), inDb(16.25 * 1.25 * 0.875), 0.2);
}

TEST(DistortionAmp, ListensToTheLeftChannelOnly) {
    Stereo rightOnly = leftOnly(noiseSignal(8192));
    std::swap(rightOnly.left, rightOnly.right);
    // The left channel is silent, so full dynamics must leave the right one at the same level as
    // none.
    const Stereo with = Instance("Distortion Amp", {{"Dynamics", 100}}).render(rightOnly);
    const Stereo without = Instance("Distortion Amp", {{"Dynamics", 0}}).render(rightOnly);
    EXPECT_NEAR(rmsOf(lastOf(with.right, 1000)) / rmsOf(lastOf(without.right, 1000)), 1.0f, 0.01f);
}

TEST(DistortionCustom, ABellCutsAsDeepAsItSays) {
    const double flat = Instance("Distortion Custom").dbAt(120.0, 1e-3f);
    // The gain is set in tenths of a decibel. Subtracting the flat response removes the gain of
    // drive and output.
    EXPECT_NEAR(Instance("Distortion Custom", {{"Low", -180}}).dbAt(120.0, 1e-3f) - flat, -18.0, 0.3);
}

TEST(Distortions, DriveFollowsItsOwnSmoothing) {
    const ScopedSmoothing smoothing(0.0f);
    driveSmoothing = 0.9f;
    Instance distortion("Distortion Custom", {{"Drive", 0}, {"Output", 100}});
    // One block moves the drive a tenth of the way. The result fits a gain of 0.5 + 64 * 0.1 =
    // 6.9.
    EXPECT_NEAR(distortion.set("Drive", 100).render(Stereo(64, 1e-3f)).left.back(), 6.9e-3f, 1e-5f);
}
