#include <benchmark/benchmark.h>

#include "engine/blocks/modulators/Lfo.h"
#include "engine/blocks/modulators/RandomModulator.h"
#include "engine/blocks/modulators/StepModulator.h"

using namespace Zel::H3M;

namespace {

// One tick; voices take one every 32 samples.
template <class Modulator, class Settings>
void tick(benchmark::State& state) {
    Settings settings;
    Modulator modulator;
    modulator.start(settings, {});
    double position = 0.0;
    for (auto _ : state) {
        position += 0.001;
        if constexpr (std::is_same_v<Modulator, RandomModulator>) {
            benchmark::DoNotOptimize(modulator.tick(position, 120.0));
        } else {
            benchmark::DoNotOptimize(modulator.tick(120.0));
        }
    }
}
BENCHMARK(tick<Lfo, LfoSettings>)->Name("Lfo/tick");
BENCHMARK(tick<StepModulator, StepModulatorSettings>)->Name("StepModulator/tick");
BENCHMARK(tick<RandomModulator, RandomModulatorSettings>)->Name("RandomModulator/tick");

}  // namespace
