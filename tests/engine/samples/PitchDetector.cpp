/*
 * Feeds the detector with synthetic tones, vowels and silence and compares the period it finds, in
 * samples, with the known one.
 */
#include "engine/samples/PitchDetector.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

using namespace Zel::H3M;

TEST(PitchDetector, FindsThePeriodOfATone) {
    PitchDetector detector;
    detector.setup(512, 400);
    std::vector<float> sound(512 + 400);
    for (const double period : {50.5, 100.0, 333.3}) {
        for (size_t i = 0; i < sound.size(); ++i) {
            const double phase = 6.283185307 * double(i) / period;
            sound[i] = float(std::sin(phase) + 0.5 * std::sin(2.0 * phase + 1.0));
        }
        float confidence = 0.0f;
        EXPECT_NEAR(detector.detectPeriod(sound.data(), 20, 400, &confidence), period, 0.01 * period);
        EXPECT_GT(confidence, 0.9f) << period;
    }
}

// A vowel's second period is sometimes a little more like the first than the one that follows it.
TEST(PitchDetector, FindsTheShortestPeriodOfAVowel) {
    constexpr double formants[][3] = {{730, 1090, 2440}, {570, 840, 2410}, {300, 870, 2240}};
    PitchDetector detector;
    detector.setup(85, 84);
    for (const auto& vowel : formants) {
        // At 8000 Hz these pitches have periods of 40 down to about 20 samples. At 200 Hz the
        // limit below is 60, so the true period passes and the doubled one, 80, does not.
        for (double hz = 200.0; hz < 400.0; hz *= 1.03) {
            std::vector<float> sound(85 + 84);
            for (size_t i = 0; i < sound.size(); ++i) {
                for (int harmonic = 1; harmonic * hz < 3500.0; ++harmonic) {
                    const double turn = 6.283185307 * harmonic * hz / 8000.0;
                    // Each harmonic is the sum of three resonances that fall to half 80 Hz off
                    // their centres. The square of its number spreads the phases, so that the
                    // harmonics do not all peak together.
                    for (int f = 0; f < 3; ++f)
                        sound[i] += float(std::sin(turn * double(i) + harmonic * harmonic) / (f + 1) /
                                          (1.0 + std::pow((harmonic * hz - vowel[f]) / 80.0, 2.0)));
                }
            }
            EXPECT_LT(detector.detectPeriod(sound.data(), 3, 84, nullptr), 1.5 * 8000.0 / hz)
                << vowel[0] << " at " << hz;
        }
    }
}

TEST(PitchDetector, FindsNoneInSilence) {
    PitchDetector detector;
    detector.setup(512, 400);
    const std::vector<float> silence(512 + 400);
    // Starts at 1 to show that the detector writes it. Where there is no period, the longest one
    // allowed is returned, 400.
    float confidence = 1.0f;
    EXPECT_EQ(detector.detectPeriod(silence.data(), 1, 400, &confidence), 400.0f);
    EXPECT_EQ(confidence, 0.0f);
}
