/*
 * Times audio processing and single calls, and describes the sound that processing makes. play
 * first checks the sound, starting from the state in which the function arrives, then measures it
 * at both block sizes. Each timed run follows a run of the reference loop, and the two medians are
 * divided to give a ratio that depends less on the machine. Input comes from one constant table of
 * noise, so that checksums can be repeated.
 */
#include "benchmarks/Measurement.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <vector>

#include "engine/util/FlushToZero.h"

namespace {

using Runs = std::array<double, Measurement::runCount>;

// Block sizes must divide this length: NoisePlayer wraps its position only after a block, so
// another size would read past the end of the noise.
constexpr int32_t longestBlock = 512;
using Block = std::array<float, longestBlock>;

// Starts from a fixed state, so that the input is the same in every run of the program. Scaling a
// signed 32-bit integer by 2^-32 gives samples from -0.5 to 0.5. The right channel continues the
// sequence of the left, so the two differ.
struct Noise {
    Noise() {
        uint32_t state = 1;
        for (Block* block : {&left, &right}) {
            for (float& x : *block) {
                state = state * 1664525u + 1013904223u;
                x = float(int32_t(state)) * 0x1p-32f;
            }
        }
    }
    Block left, right;
};
const Noise noise;

// Takes a copy, because nth_element reorders it. Of 15 runs it returns the one at place 7, with
// seven on either side.
double median(Runs runs) {
    std::nth_element(runs.begin(), runs.begin() + runs.size() / 2, runs.end());
    return runs[runs.size() / 2];
}

// Needs at least one time. Of 3840 times it picks place 3801, counted from 0; of 15 it picks place
// 14, the largest.
double percentile99(std::vector<double> times) {
    const auto place = times.begin() + ptrdiff_t(times.size() * 99 / 100);
    std::nth_element(times.begin(), place, times.end());
    return *place;
}

// Ignoring rounding errors, and the tiny offsets that keep denormals away.
bool isSame(const Block& a, const Block& b) {
    return std::ranges::equal(a, b, [](float x, float y) { return std::abs(x - y) < 1e-5f; });
}

template <class Work>
double timeOf(Work&& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count();
}

// Nanoseconds for each iteration of a loop like those of the engine: recursive filters, bound by latency.
// Changing it voids the baseline.
[[gnu::noinline]] double timeReference() {
    constexpr int32_t rounds = 64;
    // Writing to a volatile keeps the compiler from dropping a loop whose result nobody reads.
    volatile float result = 0.0f;
    const double time = timeOf([&] {
        float low = 0.0f, band = 0.0f, sum = 0.0f;
        for (int32_t round = 0; round < rounds; ++round) {
            for (const float input : noise.left) {
                low += 0.1f * band;
                band += 0.1f * (input - low - 0.5f * band);
                sum += low / (1.0f + std::abs(low));
            }
        }
        result = result + sum;
    });
    return time / (rounds * longestBlock);
}

// Plays blocks from the start of the noise on, over and over.
class NoisePlayer {
public:
    // Keeps a reference to the process, which must outlive the player.
    NoisePlayer(const Measurement::Process& process, int32_t blockSize)
        : process(process), blockSize(blockSize) {}

    void playBlock() {
        // The process overwrites its input, so each block needs a fresh copy. The copying is part
        // of the measured time.
        std::copy_n(noise.left.data() + position, blockSize, left.data());
        std::copy_n(noise.right.data() + position, blockSize, right.data());
        process(left.data(), right.data(), blockSize);
        position = (position + blockSize) % longestBlock;
    }
    void playBlocks(int32_t count) {
        for (int32_t i = 0; i < count; ++i) playBlock();
    }

    Block left, right;

private:
    const Measurement::Process& process;
    const int32_t blockSize;
    int32_t position = 0;
};

}  // namespace

void Measurement::examineSound(const Measurement::Process& process) {
    NoisePlayer player(process, longestBlock);
    uint32_t checksum = 2166136261u;
    int32_t subnormal = 0;
    bool finite = true, changed = false;
    // 96000 / 512 rounds down to 187 blocks.
    for (int32_t i = 0; i < 2 * int32_t(sampleRate) / longestBlock; ++i) {
        player.playBlock();
        // Blocks of the full length start at the beginning of the noise each time, so the output
        // can be compared with the whole table. A NaN compares as different and counts as a
        // change.
        changed = changed || !isSame(player.left, noise.left) || !isSame(player.right, noise.right);
        for (const Block* block : {&player.left, &player.right}) {
            for (const float x : *block) {
                uint32_t bits;
                std::memcpy(&bits, &x, sizeof bits);
                // Works on the bits and depends on their order, so a change of one bit in one
                // sample alters the result.
                checksum = (checksum ^ bits) * 16777619u;
                const uint32_t exponent = bits & 0x7F800000;
                // An exponent of zero means zero or a subnormal. The shift drops the sign, so that
                // negative zero is not counted.
                subnormal += exponent == 0 && bits << 1 != 0;
                // An exponent of all ones means infinity or NaN.
                finite &= exponent != 0x7F800000;
            }
        }
    }
    char text[64];
    std::snprintf(text, sizeof text, "%08x", unsigned(checksum));
    sound = text;
    // These remarks become part of the text that is compared with the baseline, so a different
    // count also shows as a changed sound.
    if (subnormal) sound += ", " + std::to_string(subnormal) + " subnormal";
    if (!finite) sound += ", not finite";
    // mustChangeSound is read here, so a row has to set it before it calls play.
    failed = mustChangeSound && !changed;
    if (failed) sound += ", output equals input";
}

void Measurement::play(const Process& process) {
    const Zel::H3M::FlushToZero flushToZero;  // as an engine instance does
    // Comes before the timing, because the process keeps its state from block to block and the
    // checksum must start from a fresh one.
    examineSound(process);
    for (size_t i = 0; i < std::size(blockSizes); ++i) costs[i] = measureBlocks(process, blockSizes[i]);
}

Measurement::Cost Measurement::measureBlocks(const Process& process, int32_t blockSize) const {
    constexpr int32_t leastFrames = 16384;  // some effects work once in thousands of frames
    constexpr double leastTime = 1e6;
    NoisePlayer player(process, blockSize);
    // Starts with 256 blocks of 64 or 32 of 512 and doubles until a run lasts a millisecond, so
    // that reading the clock hardly counts. These trial runs also serve as the warm-up.
    int32_t blocks = leastFrames / blockSize;
    while (timeOf([&] { player.playBlocks(blocks); }) < leastTime) blocks *= 2;

    Runs references, runs;
    std::vector<double> singleBlocks;
    for (int32_t run = 0; run < runCount; ++run) {
        // Timed right before the work, so that a slow change of the processor's speed affects both
        // alike.
        references[run] = timeReference();
        runs[run] = timeOf([&] { player.playBlocks(blocks); }) / (double(blocks) * blockSize);
        for (int32_t i = 0; i < leastFrames / blockSize; ++i)
            singleBlocks.push_back(timeOf([&] { player.playBlock(); }) / blockSize);
    }
    return {median(runs), percentile99(singleBlocks), median(runs) / median(references)};
}

void Measurement::call(const std::function<void()>& function, const std::function<void()>& setUp) {
    isCall = true;
    // One untimed call first, so that work done just once stays out of the figures.
    if (setUp) setUp();
    function();
    Runs references, runs;
    for (int32_t run = 0; run < runCount; ++run) {
        references[run] = timeReference();
        // Set up again after the reference loop and outside timeOf, so its time is not counted.
        if (setUp) setUp();
        runs[run] = timeOf(function);
    }
    costs[0] = {median(runs), percentile99({runs.begin(), runs.end()}), median(runs) / median(references)};
}
