#include "benchmarks/Measure.h"
#include "engine/samples/SampleFile.h"
#include "engine/samples/SamplePlayer.h"
#include "tests/support/FileBytes.h"
#include "tests/support/MemoryFile.h"

using namespace Zel::H3M;

namespace {

// 100 MB of 24-bit stereo, without the disk.
void loadSample(benchmark::State& state) {
    const std::string bytes = wavFile(1, 2, 24, std::string(99'999'996, '\x11'));
    for (auto _ : state) {
        Sample sample("");
        MemoryFile file(bytes);
        if (!SampleFile().load(sample, file)) state.SkipWithError("not loaded");
    }
    state.SetBytesProcessed(state.iterations() * int64_t(bytes.size()));
}

// One voice of a looped stereo sample, at a pitch in semitones.
void playSample(benchmark::State& state) {
    const std::string bytes = wavFile(1, 2, 16, std::string(400'000, '\x11'));
    Sample sample("");
    MemoryFile file(bytes);
    SampleFile().load(sample, file);
    SamplePlayer player;
    player.start(&sample, float(state.range(0)), 1.0f / 44100.0f);
    player.setLooping(true);
    measureFrames(state, [&](float* left, float* right, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            player.advance();
            left[i] += player.left();
            right[i] += player.right();
        }
    });
}

BENCHMARK(loadSample)->Unit(benchmark::kMillisecond)->Iterations(20);
BENCHMARK(playSample)->Arg(-12)->Arg(0)->Arg(7)->Arg(24);

}  // namespace
