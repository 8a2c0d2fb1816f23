#pragma once

#include <benchmark/benchmark.h>

#include <array>
#include <cstdint>
#include <cstdio>
#include <cstring>

// Runs process(left, right, frames), which works in place, on blocks of fixed noise. The row shows the time
// for each frame, and a checksum of the first blocks that tells whether a faster form still sounds exactly
// the same.
template <class Process>
void measureFrames(benchmark::State& state, Process process) {
    constexpr int32_t frames = 512;
    using Block = std::array<float, frames>;
    Block noiseLeft, noiseRight, left, right;
    uint32_t noise = 1;
    for (Block* block : {&noiseLeft, &noiseRight}) {
        for (float& x : *block) {
            noise = noise * 1664525u + 1013904223u;
            x = float(int32_t(noise)) * 0x1p-32f;
        }
    }
    const auto run = [&] {
        left = noiseLeft;
        right = noiseRight;
        process(left.data(), right.data(), frames);
        benchmark::DoNotOptimize(left);
        benchmark::DoNotOptimize(right);
    };

    uint32_t checksum = 2166136261u;
    for (int i = 0; i < 8; ++i) {
        run();
        for (const Block* block : {&left, &right}) {
            for (const float x : *block) {
                uint32_t bits;
                std::memcpy(&bits, &x, sizeof bits);
                checksum = (checksum ^ bits) * 16777619u;
            }
        }
    }
    char label[16];
    std::snprintf(label, sizeof label, "%08x", unsigned(checksum));
    state.SetLabel(label);

    for (auto _ : state) run();
    state.counters["frame"] = benchmark::Counter(
        frames, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
