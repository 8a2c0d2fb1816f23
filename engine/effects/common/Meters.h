#pragma once

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <memory>

#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Meters that the audio thread feeds and an editor reads. Each keeps its own answer, for getProperty to point
// at.

// Holds the highest peak; each read halves it, so it falls by 6 dB a read when the sound stops.
class PeakMeter {
public:
    void add(float magnitude) {  // audio
        float held = peak.load(std::memory_order_relaxed);
        while (magnitude > held && !peak.compare_exchange_weak(held, magnitude, std::memory_order_relaxed)) {
        }
    }
    void addBlock(const float* samples, int32_t frames) {  // audio
        float highest = 0.0f;
        for (int32_t i = 0; i < frames; ++i) highest = std::max(highest, std::fabs(samples[i]));
        add(highest);
    }
    void clear() { peak.store(0.0f, std::memory_order_relaxed); }
    const float* read(int32_t* size) {  // message thread; a meter value, see H3Effect::gainToMeter
        float held = peak.load(std::memory_order_relaxed);
        while (!peak.compare_exchange_weak(held, held * 0.5f, std::memory_order_relaxed)) {
        }
        answer = H3Effect::gainToMeter(held);
        *size = sizeof(answer);
        return &answer;
    }

private:
    std::atomic<float> peak = 0.0f;
    float answer = 0.0f;
};

// Holds the strongest gain reduction; each read moves it halfway back to 1.
class ReductionMeter {
public:
    void add(float gain) {  // audio
        float held = lowest.load(std::memory_order_relaxed);
        while (gain < held && !lowest.compare_exchange_weak(held, gain, std::memory_order_relaxed)) {
        }
    }
    void clear() { lowest.store(1.0f, std::memory_order_relaxed); }
    float read() {  // message thread; a gain
        float held = lowest.load(std::memory_order_relaxed);
        while (!lowest.compare_exchange_weak(held, 0.5f + 0.5f * held, std::memory_order_relaxed)) {
        }
        return held;
    }

private:
    std::atomic<float> lowest = 1.0f;
};

// Mean square over the last 0.7 seconds.
class RmsWindow {
public:
    // Allocates when the sample rate changed. Starts from silence.
    void prepare(float sampleRate) {
        const auto newLength = int32_t(0.7f * sampleRate);
        if (newLength != length) squares = std::make_unique<float[]>(length = newLength);
        clear();
    }
    void clear() {
        std::fill_n(squares.get(), length, 0.0f);
        position = 0;
        sum = 0.0;
    }
    float add(float sample) {  // answers the new mean square
        const float square = sample * sample;
        sum = std::max(sum + square - squares[position], 0.0);  // in double: quiet passages follow loud ones
        squares[position] = square;
        if (++position >= length) position = 0;
        return float(sum / length);
    }
    int32_t getLength() const { return length; }

private:
    std::unique_ptr<float[]> squares;
    int32_t length = 0;
    int32_t position = 0;
    double sum = 0.0;
};

}  // namespace Zel::H3M
