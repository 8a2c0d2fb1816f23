#include "benchmarks/Measure.h"
#include "engine/blocks/filters/AllpassCrossover.h"
#include "engine/blocks/filters/Biquad.h"
#include "engine/blocks/filters/EQBand.h"
#include "engine/blocks/filters/StateVariableFilter.h"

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

}  // namespace
