/*
 * Draws waves sample by sample through the kernels' common signature and checks their shapes,
 * their aliasing and their bounds. A kernel keeps its memory in a WaveKernelState that the caller
 * owns, so each wave starts with a fresh one and is judged for shape and aliasing only after some
 * cycles. The last two tests call phase shapers and saturation stages on single values.
 */
#include "engine/blocks/oscillators/WaveKernels.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <vector>

using namespace Zel::H3M;

namespace {

WaveSettings settingsFor(float parameter) {
    WaveSettings settings;
    settings.morph = std::pow(1.0f - parameter, 3.0f) * 100.0f + 1.0f;
    settings.pulseWidth = parameter;
    settings.squareWidth = parameter / 2.0f;
    settings.sine.setSteepness(400.0f - 399.0f * (1.0f - std::pow(1.0f - parameter, 3.0f)));
    return settings;
}

std::vector<float> draw(WaveKernel kernel, float parameter, double increment, int samples) {
    WaveKernelState state;
    const WaveSettings settings = settingsFor(parameter);
    std::vector<float> wave;
    for (int i = 0; i < samples; ++i) {
        // Computing the phase from the index in double keeps rounding errors from adding up over
        // thousands of samples.
        const double phase = i * increment;
        wave.push_back(kernel(state, float(phase - std::floor(phase)), float(increment), settings));
    }
    return wave;
}

struct NamedKernel {
    const char* name;
    WaveKernel kernel;
};
const NamedKernel kernels[] = {
    {"saw", waveSaw},
    {"saw morph", waveSawMorph},
    {"pulse", wavePulse},
    {"saw + pulse", waveSawPlusPulse},
    {"saw * pulse", waveSawTimesPulse},
    {"triangle", waveTriangle},
    {"triangle morph", waveTriangleMorph},
    {"square", waveSquare},
    {"square morph", waveSquareMorph},
    {"sine", waveSine},
    {"sine morph", waveSineMorph},
};

}  // namespace

// At 1000 samples a cycle: what each wave shows eight samples after a phase, far from its steps.
TEST(WaveKernels, DrawTheirShapes) {
    const struct {
        const char* name;
        WaveKernel kernel;
        float parameter;
        float at[4];  // phases 0.1, 0.3, 0.6, 0.9
    } cases[] = {
        {"saw", waveSaw, 1.0f, {-0.8f, -0.4f, 0.2f, 0.8f}},
        {"saw morph", waveSawMorph, 0.8f, {-0.64f, 0.0f, 0.0f, 0.64f}},
        {"pulse", wavePulse, 0.5f, {-0.95f, -0.95f, 1.0f, 1.0f}},
        {"saw + pulse", waveSawPlusPulse, 0.5f, {-0.9f, -0.7f, 0.6f, 0.9f}},
        {"saw * pulse", waveSawTimesPulse, 0.5f, {0.0f, -0.4f, 0.0f, 0.8f}},
        {"triangle", waveTriangle, 1.0f, {-0.6f, 0.2f, 0.6f, -0.6f}},
        {"triangle morph", waveTriangleMorph, 0.8f, {-0.28f, 0.0f, 0.28f, -0.28f}},
        {"square", waveSquare, 1.0f, {-0.975f, -0.975f, 0.975f, 0.975f}},
        {"square morph", waveSquareMorph, 0.4f, {-0.975f, 0.0f, 0.975f, 0.0f}},
        {"sine", waveSine, 1.0f, {-0.587f, -0.952f, 0.587f, 0.587f}},
    };
    for (const auto& shape : cases) {
        SCOPED_TRACE(shape.name);
        // Six cycles: the reads start at 5108, after five have let the state settle, and end at
        // 5908.
        const auto wave = draw(shape.kernel, shape.parameter, 0.001, 6000);
        const int phases[] = {100, 300, 600, 900};
        for (int i = 0; i < 4; ++i)
            EXPECT_NEAR(wave[size_t(5008 + phases[i])], shape.at[i], 0.03f) << phases[i];
    }
}

// 5 kHz at 48 kHz repeats every 48 samples, so that each overtone falls on a bin of its own and whatever else
// there is is aliasing.
TEST(WaveKernels, KeepStepsFreeOfAliasing) {
    // Ten whole periods of 48 samples, so that a partial does not leak into neighbouring bins.
    constexpr int length = 480;
    for (const WaveKernel kernel : {waveSaw, wavePulse, waveSawPlusPulse, waveSquare}) {
        const auto wave = draw(kernel, 0.5f, 5.0 / 48.0, 4800 + length);
        // Correlates with one frequency; a partial of amplitude A reads A / 2. An ideal saw's
        // first partial of 2 / pi gives 0.318, above the 0.25 asked for below.
        const auto levelAt = [&](double cyclesPerSample) {
            std::complex<double> sum;
            for (int i = 0; i < length; ++i) {
                sum += double(wave[size_t(4800 + i)]) * std::polar(1.0, -2.0 * M_PI * cyclesPerSample * i);
            }
            return std::abs(sum) / length;
        };
        const double note = levelAt(5.0 / 48.0);
        EXPECT_GT(note, 0.25);
        // Bins of 1 / 48 of the sample rate that only folded overtones reach: the eighth lies at
        // 40 and folds to 48 - 40 = 8, the tenth at 50 and folds to 2.
        for (const int folded : {2, 3, 7, 8, 12}) EXPECT_LT(levelAt(folded / 48.0), 0.01 * note) << folded;
    }
}

// Rising pitch, syncs at odd moments and notes above the sample rate must neither drift away nor blow up.
TEST(WaveKernels, StayInBoundsWhateverThePhaseDoes) {
    for (const auto& [name, kernel] : kernels) {
        for (const float parameter : {0.0f, 0.0005f, 0.3f, 0.99f, 1.0f}) {
            SCOPED_TRACE(testing::Message() << name << " at " << parameter);
            WaveKernelState state;
            const WaveSettings settings = settingsFor(parameter);
            float phase = 0.0f, highest = 0.0f;
            for (int i = 0; i < 100000; ++i) {
                const float increment = float(i % 1000) * 0.0015f;
                highest = std::max(highest, std::abs(kernel(state, phase, increment, settings)));
                phase += increment;
                // Increments reach 1.4985 cycles, so subtracting 1 would not always bring the
                // phase back under 1.
                phase -= std::floor(phase);
                // 77 and 1000 share no factor, so within 77000 samples the sync meets each of the
                // 1000 increments.
                if (i % 77 == 0) phase = 0.0f;
            }
            EXPECT_LT(highest, 3.0f);
        }
    }
}

TEST(WaveKernels, SkewMovesOnlyTheInsideOfACycle) {
    RationalCurve skew;
    skew.setSteepness(20.0f);
    for (const PhaseShaper shaper : {phaseSkewEarly, phaseSkewLate}) {
        EXPECT_NEAR(shaper(0.0f, skew), 0.0f, 1e-6f);
        EXPECT_NEAR(shaper(1.0f, skew), 1.0f, 1e-6f);
    }
    EXPECT_GT(phaseSkewEarly(0.1f, skew), 0.5f);
    EXPECT_LT(phaseSkewLate(0.9f, skew), 0.5f);
}

TEST(WaveKernels, SaturationFlattensTheTopAndKeepsTheRange) {
    TopSaturation top;
    top.set(0.5f, 0.4f);
    for (const SaturationStage stage : {clipTop, softKneeTop}) {
        EXPECT_NEAR(stage(-1.0f, top), -1.0f, 1e-5f);
        EXPECT_NEAR(stage(0.5f, top), 1.0f, 1e-5f);
        EXPECT_NEAR(stage(1.0f, top), 1.0f, 1e-5f);
        float previous = -1.0f;
        // Rising from -1 to 1 over 1.5 takes 0.0013 a step on average; 0.004 allows for a steeper
        // stretch but not for a jump.
        for (float x = -1.0f; x < 1.0f; x += 0.001f) {  // no jump at the edges of the knee
            EXPECT_NEAR(stage(x, top), previous, 0.004f);
            previous = stage(x, top);
        }
    }
}
