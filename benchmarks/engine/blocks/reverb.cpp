#include "benchmarks/Measure.h"
#include "engine/blocks/reverb/AnimatedReverbTank.h"
#include "engine/blocks/reverb/DJReverbTank.h"
#include "engine/blocks/reverb/EarlyReflections.h"
#include "engine/blocks/reverb/ReverbTank.h"
#include "engine/blocks/reverb/SurroundReverbTank.h"

using namespace Zel::H3M;

namespace {

constexpr float rate = 48000;

void earlyReflections(benchmark::State& state, bool fading) {
    EarlyReflections reflections;
    reflections.prepare(rate);
    reflections.setDeferred(false);
    reflections.setType(5);
    reflections.setDeferred(true);
    std::array<float, 512> early[2];
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        if (fading) reflections.setSpread(1);
        reflections.process({left, right}, {early[0].data(), early[1].data()}, frames);
        benchmark::DoNotOptimize(early);
    });
}
BENCHMARK_CAPTURE(earlyReflections, settled, false)->Name("EarlyReflections/stereo");
BENCHMARK_CAPTURE(earlyReflections, fading, true)->Name("EarlyReflections/stereo fading");

void reverbTank(benchmark::State& state, bool fading) {
    ReverbTank tank;
    tank.prepare(rate);
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        if (fading) tank.setRoomSize(1);
        tank.process(left, right, frames);
    });
}
BENCHMARK_CAPTURE(reverbTank, settled, false)->Name("ReverbTank/stereo");
BENCHMARK_CAPTURE(reverbTank, fading, true)->Name("ReverbTank/stereo fading");

void surroundReverbTank(benchmark::State& state) {
    SurroundReverbTank tank;
    tank.prepare(rate);
    std::array<float, 512> others[3] = {};
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        tank.process({left, right, others[0].data(), others[1].data(), others[2].data()}, frames);
    });
}
BENCHMARK(surroundReverbTank)->Name("SurroundReverbTank/five channels");

void animatedReverbTank(benchmark::State& state) {
    AnimatedReverbTank tank;
    tank.prepare(rate);
    tank.setMode(8);
    tank.setModulation(0.5f, 0.004f);
    measureFrames(state,
                  [&](float* left, float* right, int32_t frames) { tank.process(left, right, frames); });
}
BENCHMARK(animatedReverbTank)->Name("AnimatedReverbTank/stereo");

void djReverbTank(benchmark::State& state) {
    DJReverbTank tank;
    tank.prepare(rate);
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) tank.processStereo(left[i], right[i]);
    });
}
BENCHMARK(djReverbTank)->Name("DJReverbTank/stereo");

}  // namespace
