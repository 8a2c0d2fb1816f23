#pragma once

#include <cstdint>
#include <functional>
#include <string>

// Measures what some work costs: the median of 15 runs after a warm-up. Each run also times a loop that never
// changes, and the ratio of the two is comparable between machines.
class Measurement {
public:
    static constexpr float sampleRate = 48000.0f;
    static constexpr int32_t blockSizes[] = {64, 512};
    static constexpr int32_t runCount = 15;

    struct Cost {
        double nanoseconds = 0.0;   // for each frame, or for each call
        double percentile99 = 0.0;  // of single blocks or calls; the slowest would show interruptions
        double ratio = 0.0;         // to the reference loop
    };

    // Plays blocks of fixed noise through the function, which works in place, and keeps a checksum of the
    // first two seconds: it shows whether an optimised version still sounds exactly the same.
    using Process = std::function<void(float* left, float* right, int32_t frames)>;
    void play(const Process& process);

    // For operations so slow that each call is timed by itself. setUp runs before each of them, untimed.
    void call(const std::function<void()>& function, const std::function<void()>& setUp = nullptr);

    int32_t units = 0;  // voices, parts or instances that share the work; 0 where there is nothing to count
    int64_t bytes = 0;  // memory of them all

    bool mustChangeSound = false;  // the row fails when its output equals its input: nothing was measured

    Cost costs[2];  // by block size; only the first for calls
    bool isCall = false;
    std::string sound;  // checksum, and what is wrong with the sound

    bool failed = false;

private:
    void examineSound(const Process& process);
    Cost measureBlocks(const Process& process, int32_t blockSize) const;
};
