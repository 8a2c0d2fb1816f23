#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>

namespace Zel::H3M {

// Decimates an operator that is computed in two or four steps for each frame: linear-phase half-band filters
// remove what is above 20 kHz. A sound that doesn't reach so far needs neither steps nor filters, and gets
// the same latency, so it can change from one to the other at any time. Audio.
class CarrierDecimator {
public:
    static constexpr int32_t longestChunk = 32;  // frames
    static constexpr int32_t memory = 24;        // frames of the past that the filters read
    static constexpr int32_t delay = 10;         // frames of latency
    // A row for each step. New frames begin at index memory; the room before them is for the past.
    using Wave = float[4][memory + longestChunk];

    // For an operator that has been silent. Its past isn't known, so it fades in once the filters have one.
    void restart() { age = filled = 0; }

    // steps: 1 when only the first row is new. Returns the output, which is in the wave or in the given room.
    const float* process(Wave& wave, int32_t steps, int32_t frames, float* room) {
        const float* output = wave[0] + memory - delay;
        if (steps == 1) {
            constexpr int32_t enough = 16;  // frames for the delay, in whole SIMD vectors
            std::copy_n(past[0] + memory - enough, enough, wave[0] + memory - enough);
            std::copy_n(wave[0] + memory - enough + frames, enough, past[0] + memory - enough);
            filled = 0;
        } else {
            for (int32_t row = 0; row < steps; ++row) std::copy_n(past[row], memory, wave[row]);
            if (filled == memory) {
                steps == 2 ? halve(wave[0], wave[1], frames, room) : quarter(wave, frames, room);
                output = room;
            }
            filled = std::min(filled + frames, memory);
            for (int32_t row = 0; row < steps; ++row) std::copy_n(wave[row] + frames, memory, past[row]);
        }
        return age < longestChunk ? fadeIn(output, frames, room) : output;
    }

private:
    // What would alias below 20 kHz, at 48 kHz, falls by 66 dB.
    static void quarter(const Wave& wave, int32_t frames, float* output) {
        constexpr float near = 0.2990582f, middle = -0.05897117f, far = 0.01015237f;
        alignas(32) float even[memory + longestChunk], odd[memory + longestChunk];
        const auto& [a, b, c, d] = wave;
        for (int32_t i = 4; i < memory + frames - 1; ++i) {
            even[i] = 0.5f * a[i] + near * (d[i - 1] + b[i]) + middle * (b[i - 1] + d[i]) +
                      far * (d[i - 2] + b[i + 1]);
            odd[i] = 0.5f * c[i] + near * (b[i] + d[i]) + middle * (d[i - 1] + b[i + 1]) +
                     far * (b[i - 1] + d[i + 1]);
        }
        halve(even, odd, frames, output);
    }

    // Passes what is below 18.7 kHz, at 48 kHz. What would alias there falls by 75 dB.
    static void halve(const float* even, const float* odd, int32_t frames, float* __restrict output) {
        constexpr float taps[] = {0.31587899f,  -0.09899986f, 0.05242667f,  -0.03091764f, 0.01846317f,
                                  -0.01068535f, 0.00580360f,  -0.00285540f, 0.00120394f,  -0.00040134f};
        even += memory - delay;
        odd += memory - delay;
        for (int32_t i = 0; i < frames; ++i) {
            float sum = 0.5f * even[i];
            for (int32_t k = 0; k < int32_t(std::size(taps)); ++k)
                sum += taps[k] * (odd[i + k] + odd[i - 1 - k]);
            output[i] = sum;
        }
    }

    const float* fadeIn(const float* source, int32_t frames, float* output) {
        constexpr float step = 1.0f / float(longestChunk - delay);
        for (int32_t i = 0; i < frames; ++i)
            output[i] = source[i] * std::clamp(float(age + i - delay) * step, 0.0f, 1.0f);
        age += frames;
        return output;
    }

    float past[4][memory] = {};
    int32_t filled = 0;  // frames of the past that have all rows
    int32_t age = 0;     // frames since it began to sound, up to a chunk or a little more
};

}  // namespace Zel::H3M
