/*
 * Registers rows that measure filters, an equaliser and related blocks on their own. A row's
 * function runs when the benchmark reaches it: it builds and sets up its objects, then hands play
 * a function that refers to them. Objects live outside that function, so setup is not timed and
 * filter state carries on between blocks. Where a block is mono, its second output or the
 * untouched noise fills the right channel.
 */
#include "benchmarks/Row.h"
#include "engine/blocks/filters/AllpassCrossover.h"
#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/filters/EQBand.h"
#include "engine/blocks/filters/LatticeFilter.h"
#include "engine/blocks/filters/LinearPrediction.h"
#include "engine/blocks/filters/MultimodeLadderFilter.h"
#include "engine/blocks/filters/SallenKeyFilter.h"
#include "engine/blocks/filters/SaturatingLadderFilter.h"
#include "engine/blocks/filters/StateVariableFilter.h"
#include "engine/blocks/filters/VoiceLadderFilter.h"
#include "engine/blocks/reverb/AllpassChain.h"
#include "engine/effects/eq/FourBandEQ.h"

using namespace Zel::H3M;

namespace {

// Has to match Measurement::sampleRate, on which the percentages of a core are based.
constexpr float rate = 48000.0f;

const Row biquadSettled("blocks/Biquad, stereo", [](Measurement& row) {
    Biquad filter;
    filter.setLowpass(1000, 0.7f, 1, rate, true);
    row.play([&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) filter.processStereo(left[i], right[i], left[i], right[i]);
    });
});

// Both settings are made before play, so no call to setLowpass falls within the timing. The row
// differs from the one above in the second setting and in the smoothed processing.
const Row biquadSmoothing("blocks/Biquad, stereo smoothed", [](Measurement& row) {
    Biquad filter;
    filter.setLowpass(1000, 0.7f, 1, rate, true);
    filter.setLowpass(2000, 0.7f, 1, rate, false);
    row.play([&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i)
            filter.processStereoSmoothed(left[i], right[i], left[i], right[i]);
    });
});

// Measures a new design for each frame along with one mono filter step. The filtered sample makes
// the output depend on the coefficients, so the checksum covers the design too.
const Row biquadDesign("blocks/Biquad, design", [](Measurement& row) {
    Biquad filter;
    float frequency = 1000;
    row.play([&](float* left, float*, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            // Moves the frequency so that successive designs differ. At 0.1 a frame it takes about
            // 10000 frames from 1000 to 2000, then starts again.
            if ((frequency += 0.1f) > 2000) frequency = 1000;
            filter.setHighShelf(frequency, 2, 0.7f, 1, rate, false);
            left[i] = filter.process(left[i]);
        }
    });
});

// Serves two rows that differ in one call. The first setBand is made with deferral off, and
// deferral is turned on before any sound is played.
void eqBand(Measurement& row, bool ramping) {
    EQBand band;
    band.prepare(rate);
    band.setDeferred(false);
    band.setBand(0.1f, 1, 12, EQBand::Bell, true);
    band.setDeferred(true);
    row.play([&](float* left, float* right, int32_t frames) {
        // Repeated once a block, so its cost weighs more in short blocks: 512 frames contain eight
        // such calls in blocks of 64 and one in blocks of 512.
        if (ramping) band.setBand(0.1f, 1, 12, EQBand::Bell, true);
        band.processStereo(left, right, frames);
    });
}
const Row settledEqBand("blocks/EQBand, stereo", [](Measurement& row) { eqBand(row, false); });
const Row rampingEqBand("blocks/EQBand, stereo ramping", [](Measurement& row) { eqBand(row, true); });

const Row stateVariableFilter("blocks/StateVariableFilter, stereo", [](Measurement& row) {
    StateVariableFilter filter;
    filter.setMode(StateVariableFilter::Highpass);
    filter.setFrequencyAndResonance(0.05f, 0.3f);
    row.play([&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            // One filter object holds both channels, chosen by the first argument.
            left[i] = filter.tick(0, left[i]);
            right[i] = filter.tick(1, right[i]);
        }
    });
});

// Splits the left channel and writes the low part to the left and the high part to the right, so
// that both enter the checksum. The noise on the right is not read.
const Row crossover("blocks/AllpassCrossover, mono", [](Measurement& row) {
    AllpassCrossover crossover;
    crossover.setFrequency(0.1);
    row.play([&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            const auto [low, high] = crossover.split(left[i]);
            left[i] = float(low);
            right[i] = float(high);
        }
    });
});

// Runs two mono filters side by side, one for each channel, so a row shows the cost of both
// together. The array is taken by reference because the filters must keep their state, and it
// outlives the function given to play, which returns before the caller's filters are destroyed.
// Process is a template parameter, so the call for each sample can be inlined; just the call for
// each block goes through std::function.
template <class Filter, class Process>
void measurePair(Measurement& row, Filter (&filters)[2], Process process) {
    row.play([&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            left[i] = process(filters[0], left[i]);
            right[i] = process(filters[1], right[i]);
        }
    });
}

const Row multimodeLadder("blocks/MultimodeLadderFilter, stereo", [](Measurement& row) {
    MultimodeLadderFilter filters[2];
    // Both channels get the same settings, and all of them are applied before play, so the row
    // shows processing alone.
    for (auto& filter : filters) {
        filter.setCutoff(8e-6f);
        filter.setResonance(0.5f);
        filter.setDrive(0.5f);
        filter.setDistortion(LadderDrive::Overdrive);
        filter.applyModes();
        filter.updateNow();
    }
    measurePair(row, filters, [](auto& filter, float x) { return filter.process(x); });
});

const Row saturatingLadder("blocks/SaturatingLadderFilter, stereo", [](Measurement& row) {
    SaturatingLadderFilter filters[2];
    for (auto& filter : filters) {
        filter.setCutoff(8e-6f);
        filter.setResonance(0.5f);
        filter.setDrive(0.5f);
        filter.setDistortion(LadderDrive::Overdrive);
        filter.applyPendingModes();
        filter.updateDistortion();
    }
    measurePair(row, filters, [](auto& filter, float x) { return filter.processSample(x); });
});

const Row voiceLadder("blocks/VoiceLadderFilter, stereo", [](Measurement& row) {
    VoiceLadderFilter filters[2];
    for (auto& filter : filters) filter.setCutoff(0.02f, 0.5f);
    measurePair(row, filters, [](auto& filter, float x) { return filter.process(x); });
});

const Row sallenKey("blocks/SallenKeyFilter, stereo", [](Measurement& row) {
    SallenKeyFilter filters[2];
    for (auto& filter : filters) filter.setCutoffAndResonance(0.02f, 0.5f);
    // Only the low output reaches the checksum; a change in another output would not show there.
    measurePair(row, filters, [](auto& filter, float x) { return filter.process(x).low; });
});

const Row lattice("blocks/LatticeFilter, order 48, mono", [](Measurement& row) {
    float reflections[48], gain = 1.0f;
    // Alternating signs and falling size: -0.5, 0.25, -0.167, down to about 0.01 for the last. All
    // stay below 1 in magnitude, the condition for a stable lattice.
    for (int i = 0; i < 48; ++i) reflections[i] = (i % 2 ? 0.5f : -0.5f) / float(i + 1);
    LatticeFilter filter;
    filter.setup(reflections, 48, &gain, 1);
    row.play([&](float* left, float*, int32_t frames) { filter.process(left, frames, 1); });
});

// Analyses a whole block in one call, and the time shown is that call divided by the frames of the
// block. Only the returned value is written to the sound, in place of the first sample, so the
// checksum does not cover the reflections directly.
const Row linearPrediction("blocks/lpcFromSignal, order 48", [](Measurement& row) {
    float reflections[48] = {};
    row.play(
        [&](float* left, float*, int32_t frames) { left[0] = lpcFromSignal(reflections, 48, left, frames); });
});

const Row allpassChain("blocks/AllpassChain, mono", [](Measurement& row) {
    AllpassChain chain;
    chain.prepare(rate);
    chain.setCoefficientRange(0.5f, 0.7f);
    chain.setDelayTimes(0.1f, 0.3f);
    row.play([&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            // The end of the chain and its tap go to separate channels, so that the checksum
            // covers both.
            const auto [end, tap] = chain.process(left[i]);
            left[i] = end;
            right[i] = tap;
        }
    });
});

const Row fourBandEQ("blocks/FourBandEQ, stereo", [](Measurement& row) {
    // Declared before the equaliser, which receives their addresses, so that they are destroyed
    // after it.
    H3ProcessContext context;
    kxDSP_Parent owner;
    FourBandEQ eq(&owner, &context);
    eq.prepare(&context);
    row.play([&](float* left, float* right, int32_t frames) {
        float* buffers[] = {left, right};
        int32_t flags = 0;
        // The same buffers serve as input and output, since play expects the work to be done in
        // place.
        eq.process(buffers, buffers, frames, &flags, 0);
    });
});

}  // namespace
