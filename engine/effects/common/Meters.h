#pragma once

#include <algorithm>
#include <atomic>
#include <bit>
#include <cmath>
#include <cstdint>
#include <memory>

#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Meters that the audio thread feeds and an editor reads. Each keeps its own result, for getProperty to point
// at.

// Holds the highest peak; each read halves it, so it falls by 6 dB per read when the sound stops.
class PeakMeter {
public:
    void add(float magnitude) {  // audio
        float held = peak.load(std::memory_order_relaxed);
        while (magnitude > held && !peak.compare_exchange_weak(held, magnitude, std::memory_order_relaxed)) {
        }
    }
    void addBlock(const float* samples, int32_t frames, float gain = 1.0f) {  // audio
        // Magnitudes order like their bit patterns read as integers, and those are compared with SIMD.
        int32_t highest = 0;
        for (int32_t i = 0; i < frames; ++i)
            highest = std::max(highest, std::bit_cast<int32_t>(samples[i]) & 0x7FFFFFFF);
        add(std::bit_cast<float>(highest) * gain);
    }
    void set(float level) { peak.store(level, std::memory_order_relaxed); }  // audio
    void clear() { set(0.0f); }
    const float* read(int32_t* size) {  // message thread; a meter value, see H3Effect::gainToMeter
        float held = peak.load(std::memory_order_relaxed);
        while (!peak.compare_exchange_weak(held, held * 0.5f, std::memory_order_relaxed)) {
        }
        propertyResult = H3Effect::gainToMeter(held);
        *size = sizeof(propertyResult);
        return &propertyResult;
    }

private:
    std::atomic<float> peak = 0.0f;
    float propertyResult = 0.0f;
};

// The peaks before and after an effect, under the property codes of its editor.
struct LevelMeters {
    PeakMeter inputLeft, inputRight, outputLeft, outputRight;

    void addInput(const float* left, const float* right, int32_t frames, float gain = 1.0f) {  // audio
        inputLeft.addBlock(left, frames, gain);
        inputRight.addBlock(right, frames, gain);
    }
    void addOutput(const float* left, const float* right, int32_t frames) {  // audio
        outputLeft.addBlock(left, frames);
        outputRight.addBlock(right, frames);
    }
    void clear() {
        for (PeakMeter* meter : {&inputLeft, &inputRight, &outputLeft, &outputRight}) meter->clear();
    }
    const void* getProperty(uint32_t property, int32_t* size) {  // message thread; null for any other code
        switch (property) {
            case code("imtl"):
                return inputLeft.read(size);
            case code("imtr"):
                return inputRight.read(size);
            case code("omtl"):
                return outputLeft.read(size);
            case code("omtr"):
                return outputRight.read(size);
            default:
                *size = 0;
                return nullptr;
        }
    }
};

// Holds the strongest reduction (or boost) of a gain; each read moves it halfway back to 1.
class ReductionMeter {
public:
    void add(float gain) {  // audio
        float held = extreme.load(std::memory_order_relaxed);
        while (std::fabs(gain - 1.0f) > std::fabs(held - 1.0f) &&
               !extreme.compare_exchange_weak(held, gain, std::memory_order_relaxed)) {
        }
    }
    void set(float gain) { extreme.store(gain, std::memory_order_relaxed); }  // audio
    void clear() { set(1.0f); }
    float read() {  // message thread; a gain
        float held = extreme.load(std::memory_order_relaxed);
        while (!extreme.compare_exchange_weak(held, 0.5f + 0.5f * held, std::memory_order_relaxed)) {
        }
        return held;
    }
    // The same in decibels / 100, from -1 to 1.
    const float* readDecibels(int32_t* size) {
        propertyResult = std::clamp(0.2f * std::log10(read()), -1.0f, 1.0f);
        *size = sizeof(propertyResult);
        return &propertyResult;
    }

private:
    std::atomic<float> extreme = 1.0f;
    float propertyResult = 0.0f;
};

// Returns the lowest gain since the last read, and the same again when nothing sounded in between.
class LowestGainMeter {
public:
    void add(float gain) {  // audio
        float held = lowest.load(std::memory_order_relaxed);
        while (gain < held && !lowest.compare_exchange_weak(held, gain, std::memory_order_relaxed)) {
        }
    }
    void set(float gain) { lowest.store(gain, std::memory_order_relaxed); }  // audio
    const float* read(int32_t* size) {                                       // message thread
        const float held = lowest.exchange(untouched, std::memory_order_relaxed);
        if (held < untouched) propertyResult = held;
        *size = sizeof(propertyResult);
        return &propertyResult;
    }

private:
    static constexpr float untouched = 2.0f;

    std::atomic<float> lowest = 1.0f;
    float propertyResult = 1.0f;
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
        position = filled = 0;
        sum = 0.0;
    }
    float add(float sample) {  // returns the new mean square
        const float square = sample * sample;
        const float oldest = filled < length ? 0.0f : squares[position];
        filled = std::min(filled + 1, length);
        sum += double(square) - double(oldest);  // in double: quiet passages follow loud ones
        squares[position] = square;
        if (++position >= length) position = 0;
        return std::max(float(sum) / float(length), 0.0f);
    }
    // Adds sampleAt(0) to sampleAt(frames - 1), and returns the highest mean square on the way.
    template <class SampleAt>
    float addBlock(int32_t frames, const SampleAt& sampleAt) {
        double running = sum, highest = 0.0;
        for (int32_t done = 0; done < frames;) {
            const int32_t count = std::min(frames - done, length - position);
            float* const cells = squares.get() + position;
            if (filled < length) std::fill_n(cells, count, 0.0f);
            for (int32_t i = 0; i < count; ++i) {
                const float sample = sampleAt(done + i), square = sample * sample;
                running += double(square) - double(cells[i]);
                cells[i] = square;
                highest = std::max(highest, running);
            }
            filled = std::min(filled + count, length);
            position = position + count < length ? position + count : 0;
            done += count;
        }
        sum = running;
        return float(highest) / float(length);
    }
    int32_t getLength() const { return length; }

private:
    std::unique_ptr<float[]> squares;
    int32_t length = 0;
    int32_t position = 0;
    int32_t filled = 0;
    double sum = 0.0;
};

// The highest loudness since the last read, of both sides together.
class RmsMeter {
public:
    void prepare(float sampleRate) {  // see RmsWindow
        window.prepare(sampleRate);
        highest.clear();
    }
    void clear() {  // audio
        window.clear();
        highest.clear();
    }
    void addBlock(const float* left, const float* right, int32_t frames, float gain = 1.0f) {  // audio
        const auto middle = [=](int32_t i) { return 0.5f * gain * (left[i] + right[i]); };
        highest.add(std::sqrt(window.addBlock(frames, middle)));
    }
    const float* read(int32_t* size) {  // message thread; a meter value
        const float* propertyResult = highest.read(size);
        highest.clear();
        return propertyResult;
    }
    int32_t getLength() const { return window.getLength(); }

private:
    RmsWindow window;
    PeakMeter highest;
};

}  // namespace Zel::H3M
