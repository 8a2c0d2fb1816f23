/*
 * Checks the pitch, the smoothness and the mode changes of the PitchShifter effect with sines and
 * an impulse. Most tests render several times with one effect, so its state carries over from call
 * to call and the order of the calls matters. A change of mode fades the sound out and leaves a
 * pause that lasts until idle has been called; in the reverb mode set by a property there is no
 * such pause.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/core/Codes.h"
#include "tests/support/EffectHarness.h"

using namespace Zel::H3M;

namespace {
// Maps -24 to 24 semitones to the 0 to 1 of the parameter: 12 becomes 0.75.
constexpr float semitones(float count) {
    return count / 48.0f + 0.5f;
}
}  // namespace

TEST(PitchShifter, PlaysEveryInterval) {
    for (const float shift : {-12.0f, -5.0f, 0.3f, 7.0f, 12.0f}) {
        for (const int mode : {0, 1, 3, 4}) {  // Beats doesn't look for whole periods
            EffectOnBench shifter("PitchShifter",
                                  {{"Shift", semitones(shift)}, {"Mode", 0.25f * float(mode)}});
            const Stereo output = shifter.render(sineWave(300.0, 44100));
            const std::span settled(output.left.data() + 22050, 22050);
            EXPECT_GT(amplitudeAt(settled, 300.0 * std::exp2(shift / 12.0)), 0.2)
                << shifter.text("Shift") << " semitones, " << shifter.text("Mode");
        }
    }
}

TEST(PitchShifter, SoftensAnUnshiftedSoundALittle) {
    EffectOnBench shifter("PitchShifter");
    // The two parts add up to 1, so a steady signal keeps its level and only fast changes are
    // softened.
    expectWindow(shifter.render(impulse(4)).left, {0.75f, 0.25f, 0.0f, 0.0f});
}

TEST(PitchShifter, ReversesDirectionWithoutAClick) {
    EffectOnBench shifter("PitchShifter", {{"Shift", semitones(5.0f)}});
    // These are ten whole cycles, so repeated renders join without a step of their own.
    const Stereo sine = sineWave(200.0, 2205);  // moves by 0.007 a sample at most
    float last = 0.0f, widest = 0.0f;
    for (int i = 0; i < 200; ++i) {
        const Stereo output = shifter.render(sine);
        for (const float x : output.left) {
            // The last sample is kept from one render to the next, so a step at the seam counts
            // too.
            widest = std::max(widest, std::fabs(x - last));
            last = x;
        }
        // As 7 and 25 share no factor, 25 rounds visit each shift from -12 to 12 once, in wide
        // leaps: -12, -5, 2, 9, -9.
        shifter.set("Shift", semitones(float(i * 7 % 25 - 12)));
    }
    EXPECT_LT(widest, 0.04f);
}

TEST(PitchShifter, ChangesItsModeInAPauseThatIdleEnds) {
    EffectOnBench shifter("PitchShifter", {{"Shift", semitones(7.0f)}});
    const Stereo sine = sineWave(300.0, 4410);
    shifter.render(sine);
    shifter.set("Mode", 1.0f);
    EXPECT_GT(peakOf(shifter.render(sine).left), 0.1f) << "cut off instead of faded";
    // Two calls of idle still leave silence; after the third the sound has to return, with one
    // render to fade in.
    for (int call = 0; call < 3; ++call) {
        EXPECT_EQ(peakOf(shifter.render(sine).left), 0.0f);
        shifter->idle();
    }
    shifter.render(sine);
    EXPECT_GT(rmsOf(shifter.render(sine).left), 0.15f);
}

TEST(PitchShifter, KeepsItsReverbModeWhateverModeIsSet) {
    EffectOnBench shifter("PitchShifter");
    shifter->setProperty(code("revb"), nullptr, 0);
    shifter->prepare(nullptr);
    const Stereo sine = sineWave(300.0, 4410);
    shifter.set("Mode", 0.5f);
    shifter.render(sine);
    EXPECT_GT(peakOf(shifter.render(sine).left), 0.1f);

    shifter->setProperty(code("nrvb"), nullptr, 0);
    // The value is the same as before, but outside the reverb mode setting it starts the change
    // with its pause.
    shifter.set("Mode", 0.5f);
    shifter.render(sine);
    EXPECT_EQ(peakOf(shifter.render(sine).left), 0.0f) << "fades to the new mode";
}
