#include <vector>

#include "benchmarks/Measure.h"
#include "engine/blocks/spectral/ComplexFft.h"
#include "engine/blocks/spectral/OverlapFFT.h"

using namespace Zel::H3M;

namespace {

struct Untouched : OverlapFFT {
    void processSpectrum(float*, int32_t) override {}
};

void transformPair(benchmark::State& state) {
    std::vector<float> data(2 * 2048);
    for (auto _ : state) {
        data[2] = 1;
        complexFft(data.data(), 2048, FftDirection::Forward);
        complexFft(data.data(), 2048, FftDirection::Inverse);
        for (float& x : data) x *= 1.0f / 2048;
        benchmark::DoNotOptimize(data);
    }
}
BENCHMARK(transformPair)->Name("complexFft/2048 there and back");

void overlap(benchmark::State& state) {
    Untouched spectrum;
    spectrum.setSize(2048, 4);
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        float* channels[] = {left, right};
        spectrum.process(channels, channels, frames, 0);
    });
}
BENCHMARK(overlap)->Name("OverlapFFT/2048 points, 4 frames");

}  // namespace
