/*
 * Tests the filter kernels below the level of effects: their selection by type, slope and channel
 * count, their agreement with each other, and their responses. The helpers build a FilterState,
 * calculate its coefficients and send single samples through it. The kernels are function pointers
 * that work on the state passed to them, so the kernels of one state can drive the copies of
 * another. Comparisons between kernels are exact, while responses are checked within a tolerance.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <vector>

#include "fixed_block_fx/filters/Coefficients.h"
#include "fixed_block_fx/filters/FrequencyScale.h"
#include "tests/support/Response.h"
#include "tests/support/Signals.h"

using namespace Zel::FixedBlock;
using Type = FilterType;

namespace {

// Mono state words by type and slope.
constexpr int32_t wordCounts[15][5] = {
    {2, 0, 0, 0, 0}, {3, 3, 4, 6, 8}, {3, 3, 4, 6, 8},      {1, 3, 5, 7, 9},      {1, 3, 5, 7, 9},
    {0, 3, 5, 7, 9}, {0, 3, 5, 7, 9}, {0, 3, 5, 7, 9},      {0, 3, 5, 7, 9},      {4, 4, 4, 4, 4},
    {4, 4, 4, 4, 4}, {3, 3, 3, 3, 3}, {12, 12, 12, 12, 12}, {12, 12, 12, 12, 12}, {16, 16, 16, 16, 16}};

// Initialising does not calculate the coefficients, so the updater has to run before the filter is
// used. It is called for unknown types too, so initialising must leave a pointer there that can be
// called.
FilterState makeFilter(Type type, int32_t slope, float hz, float resonance = 0.0f, float gain = 0.0f,
                       Channels channels = Channels::Mono) {
    FilterState filter;
    initFilterState(filter, type, slope, channels, positionOfHz(hz), resonance, gain);
    filter.updateCoefficients(&filter);
    return filter;
}

float step(FilterState& filter, float x) {
    filter.processElement(&filter, &x);
    return x;
}

// Takes the filter by value, so measuring leaves the caller's state as it was and several
// frequencies can be probed from the same start.
double dbAt(FilterState filter, double hz) {
    return inDb(gainAt(hz / 44100.0, [&](float x) { return step(filter, x); }));
}

// 20000 samples are nearly half a second, long enough for the filters tested here to come to rest
// on a constant.
float settledAt(FilterState filter, float input) {
    for (int n = 0; n < 20000; ++n) step(filter, input);
    return step(filter, input);
}

template <class Check>
void forEachSet(Check check) {
    for (int32_t type = 0; type < 15; ++type)
        for (int32_t slope = 0; slope < 5; ++slope) {
            SCOPED_TRACE(testing::Message() << "type " << type << ", slope " << slope);
            // A count of zero in the table marks a combination without kernels, which has its own
            // test.
            if (wordCounts[type][slope] > 0) check(Type(type), slope);
        }
}

// Runs six copies of one state through the same noise: one by block, two as a block pair, one by
// element and two as an element pair. Audio and state must then be identical in all six.
void expectKernelsToAgree(Type type, int32_t slope, Channels channels) {
    const int width = channels == Channels::Mono ? 1 : 2;
    FilterState start = makeFilter(type, slope, 900.0f, 0.4f, 0.7f, channels);
    const int32_t words = selectFilterKernels(type, slope, channels, start);
    EXPECT_EQ(words, width * wordCounts[int(type)][slope]);
    // Marks the words beyond those that the kernel claims to use, so that a write past its share
    // is noticed at the end.
    std::fill(start.work.begin() + words, start.work.end(), 7.0f);

    const std::vector<float> noise = noiseSignal(140).left;  // longer than a block, whose end must hold
    std::vector<FilterState> filters(6, start);
    std::vector<std::vector<float>> audio(6, noise);
    // The second round filters the output of the first in place, so it starts from a state that is
    // no longer zero.
    for (int block = 0; block < 2; ++block) {
        start.processBlock(&filters[0], audio[0].data());
        start.processBlockPair(&filters[1], audio[1].data(), &filters[2], audio[2].data());
        for (int i = 0; i < blockFrames * width; i += width) {
            start.processElement(&filters[3], &audio[3][i]);
            start.processElementPair(&filters[4], &audio[4][i], &filters[5], &audio[5][i]);
        }
    }
    // Guards against kernels that agree because none of them does anything.
    EXPECT_NE(audio[0], noise);
    for (int i = 1; i < 6; ++i) {
        EXPECT_EQ(audio[i], audio[0]);
        EXPECT_EQ(filters[i].work, filters[0].work);
    }
    for (int i = words; i < 32; ++i) EXPECT_EQ(filters[0].work[i], 7.0f);
}

}  // namespace

TEST(FilterKernels, ElementBlockAndPairKernelsAgreeBitForBit) {
    forEachSet([](Type type, int32_t slope) {
        expectKernelsToAgree(type, slope, Channels::Mono);
        expectKernelsToAgree(type, slope, Channels::Stereo);
    });
}

TEST(FilterKernels, EachStereoChannelEqualsAMonoFilterWhileTheCutoffMoves) {
    forEachSet([](Type type, int32_t slope) {
        FilterState stereo = makeFilter(type, slope, 900.0f, 0.4f, 0.7f, Channels::Stereo);
        std::vector<FilterState> mono(2, makeFilter(type, slope, 900.0f, 0.4f, 0.7f));
        // At an amplitude of 3 the nonlinear filters saturate as well, so the channels would
        // differ if one influenced the other.
        const Stereo noise = noiseSignal(blockFrames, 3.0f);
        for (float cutoff : {0.7f, 0.95f, 0.6f}) {
            SplitBlock channels;
            std::ranges::copy(noise.left, channels[0].begin());
            std::ranges::copy(noise.right, channels[1].begin());
            StereoBlock block = joinBlock(channels);
            // The state is kept from one cutoff to the next while the input starts afresh, so the
            // coefficients change under a ringing filter.
            stereo.tune(cutoff);
            stereo.run(block);
            for (int channel : {0, 1}) {
                mono[channel].tune(cutoff);
                mono[channel].run(channels[channel]);
            }
            EXPECT_EQ(splitBlock(block), channels);
        }
    });
}

TEST(FilterKernels, UnknownCombinationsHaveNoKernelsAndPassTheirAudio) {
    for (auto [type, slope] : {std::pair{15, 0}, {-1, 0}, {0, 1}, {1, 5}, {1, -1}, {5, 0}}) {
        // Starts from kernels that are set, so the test shows that a failed selection clears the
        // pointers and does not just leave them alone.
        FilterKernels kernels = makeFilter(Type::Lowpass, 1, 1000.0f);
        EXPECT_EQ(selectFilterKernels(Type(type), slope, Channels::Stereo, kernels), 0);
        EXPECT_FALSE(kernels.processElement || kernels.processElementPair || kernels.processBlock ||
                     kernels.processBlockPair || kernels.updateCoefficients);
        FilterState filter = makeFilter(Type(type), slope, 1000.0f);
        // Although there are no kernels to select, an initialised filter can still be called and
        // returns its input.
        EXPECT_EQ(step(filter, 0.3f), 0.3f);
    }
    FilterKernels kernels;
    // The slope has no meaning for a ladder, so even -3 is accepted: three words for each of two
    // channels.
    EXPECT_EQ(selectFilterKernels(Type::Ladder3, -3, Channels(2), kernels), 6);
}

TEST(FilterKernels, ResponsesAtACutoffOf1kHz) {
    // 4000 Hz is two octaves above the cutoff, and each step of the slope adds about 24 dB there.
    // A resonance of 1 gives 18 dB at every slope. A shelf adds its gain to one, so 1 doubles the
    // level to 6 dB, whereas PeakingEQ takes the factor 2 itself.
    const struct {
        Type type;
        int32_t slope;
        float resonance, gain;
        double hz, db;
    } cases[] = {
        {Type::Lowpass, 1, 0, 0, 4000, -25.6}, {Type::Lowpass, 2, 0, 0, 4000, -48.2},
        {Type::Lowpass, 3, 0, 0, 4000, -71.9}, {Type::Lowpass, 4, 0, 0, 4000, -95.6},
        {Type::Lowpass, 1, 1, 0, 1000, 18},    {Type::Lowpass, 2, 1, 0, 1000, 18},
        {Type::Lowpass, 3, 1, 0, 1000, 18},    {Type::Lowpass, 4, 1, 0, 1000, 18},
        {Type::Bandpass, 1, 1, 0, 1000, 18},   {Type::Lowpass, 0, 0, 0, 1000, -3},
        {Type::Highpass, 0, 0, 0, 1000, -3},   {Type::Allpass, 0, 0, 0, 100, 0},
        {Type::Allpass, 0, 0, 0, 1000, 0},     {Type::Allpass, 0, 0, 0, 15000, 0},
        {Type::LowShelf, 0, 0, 1, 30, 6},      {Type::LowShelf, 2, 0, 1, 30, 6},
        {Type::HighShelf, 0, 0, 1, 15000, 6},  {Type::HighShelf, 1, 0, 1, 30, 0},
        {Type::PeakingEQ, 1, 0, 2, 1000, 6},   {Type::Peak, 1, 0, 0, 1000, 3.5},
    };
    for (const auto& c : cases)
        EXPECT_NEAR(dbAt(makeFilter(c.type, c.slope, 1000.0f, c.resonance, c.gain), c.hz), c.db, 0.2)
            << "type " << int(c.type) << ", slope " << c.slope;
    EXPECT_NEAR(dbAt(makeFilter(Type::Highpass, 1, 100.0f), 100.0), -5.9, 0.2);
    EXPECT_LT(dbAt(makeFilter(Type::Notch, 1, 100.0f, 1.0f), 100.0), -40.0);
}

TEST(FilterKernels, TablesHoldTheirLawsAndClampThePosition) {
    const float position = positionOfHz(1000.0f);
    EXPECT_NEAR(stageTable.interpolate(position), 0.071268, 1e-5);
    EXPECT_NEAR(ladderTable.interpolate(position), 0.068760, 1e-5);
    EXPECT_NEAR(onePoleLowTable.interpolate(position), 0.132583, 1e-5);
    EXPECT_NEAR(onePoleHighTable.interpolate(position), 0.866788, 1e-5);
    EXPECT_NEAR(allpassTable.interpolate(position), -0.866788, 1e-5);
    EXPECT_EQ(stageTable.interpolate(7.0f), 2.0f);
    EXPECT_EQ(stageTable.interpolate(-7.0f), stageTable.interpolate(0.0f));
    // A NaN has to end up at the lowest position as well, as it must not be turned into a table
    // index.
    EXPECT_EQ(stageTable.interpolate(std::numeric_limits<float>::quiet_NaN()), stageTable.interpolate(0.0f));
}

TEST(Ladder, PassesItsInputWhenOpenAndHalvesItWithFullFeedback) {
    for (Type type : {Type::Ladder3, Type::Ladder4}) {
        FilterState filter = makeFilter(type, 1, 1000.0f);
        // The coefficients are written directly, past the updater. At full negative feedback the
        // ladder settles where y = x - y, so 0.5 becomes 0.25.
        filter.dampCoef = -1.0f;
        EXPECT_NEAR(settledAt(filter, 0.5f), 0.25f, 1e-5f);
        filter.freqCoef = 1.0f;
        filter.dampCoef = 0.0f;
        // The settling above ran on a copy, so the state is still zero and the open filter can
        // return its input exactly.
        for (float x : noiseSignal(100).left) EXPECT_EQ(step(filter, x), x);
    }
}

TEST(Ladder, DoesNotBurstWhenItsCutoffJumps) {
    for (Type type : {Type::Ladder3, Type::Ladder4}) {
        FilterState filter = makeFilter(type, 1, 20.0f, 0.4f);
        std::vector<float> sine = sineWave(110.0, 40000).left;
        for (size_t n = 0; n < sine.size(); ++n) {
            // The cutoff jumps between its extremes every 4321 samples, which is no multiple of
            // the sine's period, so the jumps meet it at different phases.
            filter.cutoff = positionOfHz(n / 4321 % 2 ? 20000.0f : 20.0f);
            filter.updateCoefficients(&filter);
            sine[n] = step(filter, sine[n]);
        }
        EXPECT_LT(peakOf(sine), 1.0f);
    }
}

TEST(Ladder, SaturatesWhenOverdrivenOrOscillating) {
    EXPECT_TRUE(std::isfinite(settledAt(makeFilter(Type::Ladder3, 1, 1000.0f, 0.4f), 10.0f)));
    FilterState filter = makeFilter(Type::Ladder4, 1, 1000.0f, 1.0f);
    // At full resonance a single click is enough to keep the filter oscillating. Saturation then
    // sets the level.
    std::vector<float> ringing = impulse(44100).left;
    for (float& x : ringing) x = step(filter, x);
    EXPECT_NEAR(peakOf(ringing), 2.07f, 0.02f);
    step(filter, std::numeric_limits<float>::quiet_NaN());
    // A NaN must not remain in the state, or every later output would be one.
    EXPECT_EQ(filter.work[3], 0.0f);
}

TEST(ShapedLowpass, RespondsAtTheThirdElementAndSettlesOnItsCurve) {
    FilterState filter = makeFilter(Type::ShapedLowpass, 0, 1000.0f);
    // The response to a sample comes out two elements later, so the first two outputs are exactly
    // zero.
    EXPECT_EQ(step(filter, 1.0f), 0.0f);
    EXPECT_EQ(step(filter, 0.0f), 0.0f);
    EXPECT_GT(step(filter, 0.0f), 0.0f);
    // The curve is x + 0.36067376 x^2 + 0.08672371 x^3. At -1 the square keeps its sign and the
    // other two terms change theirs.
    EXPECT_NEAR(settledAt(filter, 1.0f), 1.0f + 0.36067376f + 0.08672371f, 1e-4f);
    EXPECT_NEAR(settledAt(filter, -1.0f), -1.0f + 0.36067376f - 0.08672371f, 1e-4f);
}

TEST(FormantBank, ResonatesAtItsFirstFormantBlocksAConstantAndNeedsItsUpdater) {
    const struct {
        Type type;
        double firstPosition, firstWeight;
    } cases[] = {{Type::FormantA, 0.5914941 + 0.25594932 / 2, 1.0},
                 {Type::FormantB, 0.49649322 + 0.27372262 / 2, 0.6},
                 {Type::Formant4, 0.49649322 + 0.28874126 / 2, 0.6}};
    // The filter starts at position 0.5, so the first formant lies at its lowest position plus
    // half its range: 0.5914941 + 0.12797466 = 0.71946876 for FormantA. Its peak is 8 times its
    // weight, about 18 dB for 1 and 13.6 dB for 0.6.
    for (const auto& c : cases) {
        FilterState filter;
        initFilterState(filter, c.type, 0, Channels::Mono, 0.5f, 1.0f);
        // Before the updater has run, the bank is silent, which is why makeFilter is not used
        // here.
        EXPECT_EQ(settledAt(filter, 1.0f), 0.0f);
        filter.updateCoefficients(&filter);
        EXPECT_NEAR(dbAt(filter, hzAtPosition(c.firstPosition)), inDb(8.0 * c.firstWeight), 0.2);
        EXPECT_NEAR(settledAt(filter, 1.0f), 0.0f, 1e-4f);
    }
}
