/*
 * Checks the sound sources and the filter of the drums by playing short signals through them and
 * comparing levels or single samples. The filter tests share one order of calls: setup, then
 * updateCoefficients, then processing, with the coefficients updated again where the envelope has
 * moved. Processing works in place, so inputs are written anew before a call. The noise player and
 * the sine bank are checked against values small enough to work out by hand.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "engine/blocks/drums/DrumFilter.h"
#include "engine/blocks/drums/NoiseBandPlayer.h"
#include "engine/blocks/drums/SineTriple.h"

using namespace Zel::H3M;

namespace {

// Plays a sine of amplitude 0.1 for 20000 samples and takes the peak after the first 10000, when
// the filter has settled. The phase is reduced to one turn before the sine is taken.
float gainAt(float frequency, DrumFilter::Settings settings) {
    DrumFilter filter;
    filter.setup(settings);
    filter.updateCoefficients();
    float highest = 0.0f;
    for (int i = 0; i < 20000; ++i) {
        float x = 0.1f * std::sin(float(2.0 * M_PI * std::fmod(frequency * i / 44100.0, 1.0)));
        filter.processSingle(x, false);
        if (i > 10000) highest = std::max(highest, std::abs(x));
    }
    // The peak is divided by the input's amplitude and by a fixed factor of 0.3166, so a peak of
    // 0.03166 counts as a gain of 1 in the table of the test below.
    return highest / 0.1f / 0.3166f;
}

}  // namespace

TEST(DrumFilter, PassesWhatItsOutputSays) {
    // A pole costs a factor of ten per decade, so one pole leaves 0.1 a decade above the cutoff,
    // two leave 0.01 and four leave practically nothing.
    const struct {
        int32_t output;
        float low, high;  // a decade below and above a cutoff of about 1 kHz
    } cases[] = {{DrumFilter::FourPole, 1.0f, 0.0f},
                 {DrumFilter::TwoPole, 1.0f, 0.01f},
                 {DrumFilter::OnePole, 1.0f, 0.1f},
                 {DrumFilter::Bandpass, 0.2f, 0.01f},
                 {DrumFilter::Highpass, 0.1f, 1.0f}};
    for (const auto& test : cases) {
        const DrumFilter::Settings settings{.output = test.output, .cutoff = 0.54f};
        EXPECT_NEAR(gainAt(100.0f, settings), test.low, 0.05f) << test.output;
        EXPECT_NEAR(gainAt(10000.0f, settings), test.high, 0.05f) << test.output;
    }
}

TEST(DrumFilter, MixesAndCopiesItsChannels) {
    DrumFilter dry, mono, stereo;
    dry.setup({.cutoff = 0.3f, .mix = 0.0f});
    mono.setup({.cutoff = 0.3f, .mono = true});
    stereo.setup({.cutoff = 0.3f});
    for (DrumFilter* filter : {&dry, &mono, &stereo}) {
        filter->updateCoefficients();
        float left = 0.0f, right = 0.0f;
        for (int i = 0; i < 50; ++i) {
            // The inputs are set again in each pass because processStereo replaces them with its
            // output.
            left = 0.5f;
            right = -0.7f;
            filter->processStereo(left, right, true);
        }
        if (filter == &dry) {
            EXPECT_EQ(left, 0.5f);
            EXPECT_EQ(right, -0.7f);
        } else {
            // Equality has to hold for the mono filter and fail for the stereo one, whose inputs
            // of 0.5 and -0.7 must stay apart.
            EXPECT_EQ(left == right, filter == &mono);
        }
    }
}

TEST(DrumFilter, EnvelopeLowersItsCutoffWhenStepped) {
    DrumFilter filter;
    filter.setup({.cutoff = 0.3f, .envelopeDecay = 0.0f, .envelopeDepth = 2.0f});
    const float start = filter.updateCoefficients().stage;
    float sample = 0.0f;
    // With false as the last argument the envelope stands still at 1. The loop below passes true
    // and steps it down to 0.
    filter.processSingle(sample, false);
    EXPECT_EQ(filter.getEnvelope(), 1.0f);
    for (int i = 0; i < 44100; ++i) filter.processSingle(sample, true);
    EXPECT_EQ(filter.getEnvelope(), 0.0f);
    // The depth of 2 is an exponent: as the envelope goes from 1 to 0, the coefficient falls by
    // about e^2 = 7.39. The tolerance is wide because the coefficient need not follow the cutoff
    // exactly.
    EXPECT_NEAR(start / filter.updateCoefficients().stage, std::exp(2.0f), 0.5f);
}

TEST(DrumFilter, StaysFiniteAtFullResonance) {
    for (const float sampleRate : {22050.0f, 192000.0f}) {
        // Steps of 0.125 are exact in binary, so the loop does reach 1.0 and tests the highest
        // cutoff too.
        for (float cutoff = 0.0f; cutoff <= 1.0f; cutoff += 0.125f) {
            DrumFilter filter;
            filter.setup(
                {.sampleRate = sampleRate, .cutoff = cutoff, .resonance = 1.0f, .envelopeDepth = 4.0f});
            for (int i = 0; i < 20000; ++i) {
                // The envelope moves the cutoff while the sound plays, so the coefficients are
                // refreshed at intervals of 8 samples, starting before the first one.
                if (i % 8 == 0) filter.updateCoefficients();
                float left = i % 100 < 50 ? 100.0f : -100.0f, right = -left;
                filter.processStereo(left, right, true);
                ASSERT_LT(std::abs(left) + std::abs(right), 20.0f);
            }
        }
    }
}

TEST(NoiseBandPlayer, LoopsAtTheSpeedOfItsFrequency) {
    const std::vector<int16_t> band{0, 8192, 16384, -8192};
    NoiseBandPlayer player;
    player.setup(band, 0.0f);
    // Samples are scaled by 1/32768, so 8192 reads as 0.25. A frequency of 100 moves one sample
    // per call, and the fifth call is back at the first sample.
    for (const float expected : {0.0f, 0.25f, 0.5f, -0.25f, 0.0f})
        EXPECT_FLOAT_EQ(player.next(100.0f), expected);
    player.setup(band, 3.0f);
    // Playback starts at sample 3, and a frequency of 50 moves half a sample. The second call lies
    // midway between -0.25 and the first sample, 0, which gives -0.125.
    EXPECT_FLOAT_EQ(player.next(50.0f), -0.25f);
    EXPECT_FLOAT_EQ(player.next(50.0f), -0.125f);  // towards the first again
    EXPECT_FLOAT_EQ(player.next(1e6f), 0.0f);
    EXPECT_LE(std::abs(player.next(100.0f)), 0.5f);
    // An empty band must give silence instead of reading a sample.
    player.setup({}, 0.0f);
    EXPECT_EQ(player.next(100.0f), 0.0f);
}

TEST(SineTriple, PlaysABodyAndTwoOvertones) {
    SineTriple sines;
    sines.setAll(0.25f);
    float overtones = 0.0f;
    // The body is the return value and the overtones come back through the last argument, so the
    // two can be checked apart.
    EXPECT_FLOAT_EQ(sines.tick(0.5f, 0.25f, 0.5f, 0.75f, 0.25f, overtones), -1.0f);
    EXPECT_FLOAT_EQ(overtones, -0.75f);
    sines.wrap();
    EXPECT_NEAR(sines.tick(0.0f, 0.0f, 0.5f, 0.0f, 0.25f, overtones), 1.0f, 1e-3f);
    EXPECT_NEAR(overtones, 0.0f, 1e-3f);
}
