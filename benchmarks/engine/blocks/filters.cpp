#include "benchmarks/Measure.h"
#include "engine/blocks/filters/AllpassCrossover.h"
#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/filters/EQBand.h"
#include "engine/blocks/filters/FourBandEQ.h"
#include "engine/blocks/filters/LatticeFilter.h"
#include "engine/blocks/filters/LinearPrediction.h"
#include "engine/blocks/filters/MultimodeLadderFilter.h"
#include "engine/blocks/filters/SallenKeyFilter.h"
#include "engine/blocks/filters/SaturatingLadderFilter.h"
#include "engine/blocks/filters/StateVariableFilter.h"
#include "engine/blocks/filters/VoiceLadderFilter.h"
#include "engine/blocks/reverb/AllpassChain.h"

using namespace Zel::H3M;

namespace {

constexpr float rate = 48000.0f;

void biquadSettled(benchmark::State& state) {
    Biquad filter;
    filter.setLowpass(1000, 0.7f, 1, rate, true);
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) filter.processStereo(left[i], right[i], left[i], right[i]);
    });
}
BENCHMARK(biquadSettled)->Name("Biquad/stereo");

void biquadGliding(benchmark::State& state) {
    Biquad filter;
    filter.setLowpass(1000, 0.7f, 1, rate, true);
    filter.setLowpass(2000, 0.7f, 1, rate, false);
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i)
            filter.processStereoSmoothed(left[i], right[i], left[i], right[i]);
    });
}
BENCHMARK(biquadGliding)->Name("Biquad/stereo smoothed");

void biquadDesign(benchmark::State& state) {
    Biquad filter;
    float frequency = 1000;
    for (auto _ : state) {
        filter.setHighShelf(frequency += 0.1f, 2, 0.7f, 1, rate, false);
        benchmark::DoNotOptimize(filter);
    }
}
BENCHMARK(biquadDesign)->Name("Biquad/design");

void eqBand(benchmark::State& state, bool gliding) {
    EQBand band;
    band.prepare(rate);
    band.setDeferred(false);
    band.setBand(0.1f, 1, 12, EQBand::Bell, true);
    band.setDeferred(true);
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        if (gliding) band.setBand(0.1f, 1, 12, EQBand::Bell, true);
        band.processStereo(left, right, frames);
    });
}
BENCHMARK_CAPTURE(eqBand, settled, false)->Name("EQBand/stereo");
BENCHMARK_CAPTURE(eqBand, gliding, true)->Name("EQBand/stereo gliding");

void stateVariableFilter(benchmark::State& state) {
    StateVariableFilter filter;
    filter.setMode(StateVariableFilter::Highpass);
    filter.setFrequencyAndResonance(0.05f, 0.3f);
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            left[i] = filter.tick(0, left[i]);
            right[i] = filter.tick(1, right[i]);
        }
    });
}
BENCHMARK(stateVariableFilter)->Name("StateVariableFilter/stereo");

void crossover(benchmark::State& state) {
    AllpassCrossover crossover;
    crossover.setFrequency(0.1);
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            const auto [low, high] = crossover.split(left[i]);
            left[i] = float(low);
            right[i] = float(high);
        }
    });
}
BENCHMARK(crossover)->Name("AllpassCrossover/mono");

template <class Filter, class Process>
void measurePair(benchmark::State& state, Filter (&filters)[2], Process process) {
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            left[i] = process(filters[0], left[i]);
            right[i] = process(filters[1], right[i]);
        }
    });
}

void multimodeLadder(benchmark::State& state) {
    MultimodeLadderFilter filters[2];
    for (auto& filter : filters) {
        filter.setCutoff(8e-6f);
        filter.setResonance(0.5f);
        filter.setDrive(0.5f);
        filter.setDistortion(LadderDrive::Overdrive);
        filter.applyModes();
        filter.updateNow();
    }
    measurePair(state, filters, [](auto& filter, float x) { return filter.process(x); });
}
BENCHMARK(multimodeLadder)->Name("MultimodeLadderFilter/stereo");

void saturatingLadder(benchmark::State& state) {
    SaturatingLadderFilter filters[2];
    for (auto& filter : filters) {
        filter.setCutoff(8e-6f);
        filter.setResonance(0.5f);
        filter.setDrive(0.5f);
        filter.setDistortion(LadderDrive::Overdrive);
        filter.applyPendingModes();
        filter.updateDistortion();
    }
    measurePair(state, filters, [](auto& filter, float x) { return filter.processSample(x); });
}
BENCHMARK(saturatingLadder)->Name("SaturatingLadderFilter/stereo");

void voiceLadder(benchmark::State& state) {
    VoiceLadderFilter filters[2];
    for (auto& filter : filters) filter.setCutoff(0.02f, 0.5f);
    measurePair(state, filters, [](auto& filter, float x) { return filter.process(x); });
}
BENCHMARK(voiceLadder)->Name("VoiceLadderFilter/stereo");

void sallenKey(benchmark::State& state) {
    SallenKeyFilter filters[2];
    for (auto& filter : filters) filter.setCutoffAndResonance(0.02f, 0.5f);
    measurePair(state, filters, [](auto& filter, float x) { return filter.process(x).low; });
}
BENCHMARK(sallenKey)->Name("SallenKeyFilter/stereo");

void lattice(benchmark::State& state) {
    float reflections[48], gain = 1.0f;
    for (int i = 0; i < 48; ++i) reflections[i] = (i % 2 ? 0.5f : -0.5f) / float(i + 1);
    LatticeFilter filter;
    filter.setup(reflections, 48, &gain, 1);
    measureFrames(state, [&](float* left, float*, int32_t frames) { filter.process(left, frames, 1); });
}
BENCHMARK(lattice)->Name("LatticeFilter/order 48, mono");

void linearPrediction(benchmark::State& state) {
    float reflections[48] = {};
    measureFrames(state, [&](float* left, float*, int32_t frames) {
        left[0] = lpcFromSignal(reflections, 48, left, frames);
    });
}
BENCHMARK(linearPrediction)->Name("lpcFromSignal/order 48");

void allpassChain(benchmark::State& state) {
    AllpassChain chain;
    chain.prepare(rate);
    chain.setCoefficientRange(0.5f, 0.7f);
    chain.setDelayTimes(0.1f, 0.3f);
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            const auto [end, tap] = chain.process(left[i]);
            left[i] = end;
            right[i] = tap;
        }
    });
}
BENCHMARK(allpassChain)->Name("AllpassChain/mono");

void fourBandEQ(benchmark::State& state) {
    H3ProcessContext context;
    kxDSP_Parent owner;
    FourBandEQ eq(&owner, &context);
    eq.prepare(&context);
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        float* buffers[] = {left, right};
        int32_t flags = 0;
        eq.process(buffers, buffers, frames, &flags, 0);
    });
}
BENCHMARK(fourBandEQ)->Name("FourBandEQ/stereo");

}  // namespace
