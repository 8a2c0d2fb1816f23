#include <gtest/gtest.h>

#include "tests/support/EffectHarness.h"

namespace {
// Noise that a sine on the other side vocodes.
Stereo sineAndNoise(double hz) {
    Stereo signal = sineWave(hz, 66150);
    signal.right = noiseSignal(66150, 0.25f).right;
    return signal;
}
// Loudness of the noise in a third of an octave around a frequency.
double loudnessAt(const Stereo& sound, double hz) {
    double sum = 0.0;
    for (int i = -10; i <= 10; ++i)
        sum += amplitudeAt(std::span(sound.left).subspan(22050), hz * (1.0 + 0.012 * i));
    return sum;
}
}  // namespace

TEST(Vocoder, GivesTheCarrierTheFormantsOfTheVoice) {
    for (const float mode : {0.0f, 1.0f}) {
        auto vocoder = makeEffect("Vocoder", {{"Mode", mode}, {"Bands", 1.0f}, {"VocHigh", 0.0f}});
        Stereo output = vocoder.render(sineAndNoise(1000.0));
        EXPECT_GT(loudnessAt(output, 1000.0), 4.0 * loudnessAt(output, 2000.0)) << vocoder.text("Mode");
        EXPECT_GT(loudnessAt(output, 1000.0), 4.0 * loudnessAt(output, 500.0)) << vocoder.text("Mode");

        vocoder.set("Formant", 1.0f);  // an octave up
        output = vocoder.render(sineAndNoise(1000.0));
        EXPECT_GT(loudnessAt(output, 2000.0), 4.0 * loudnessAt(output, 1000.0)) << vocoder.text("Mode");
    }
}

TEST(Vocoder, IsSilentWithoutAVoice) {
    for (const float mode : {0.0f, 1.0f}) {
        auto vocoder = makeEffect("Vocoder", {{"Mode", mode}, {"Modulator", 1.0f}});  // on the right
        Stereo input = noiseSignal(22050);
        input.right.assign(input.size(), 0.0f);
        EXPECT_LT(peakOf(vocoder.render(input).left), 1e-3f) << vocoder.text("Mode");
        EXPECT_GT(rmsOf(vocoder.render(noiseSignal(22050)).left), 0.05f) << vocoder.text("Mode");
    }
}
