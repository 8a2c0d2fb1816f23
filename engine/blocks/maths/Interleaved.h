/*
 * Converts between separate channels and frames with one lane for each channel. readFrom fills the
 * frames, a filter takes and replaces them with get and set, and writeTo spreads them out again.
 * Whole squares of four channels by four frames go through transpose, the rest value by value.
 */
#pragma once

#include <cstdint>
#include <cstring>

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

// Swaps the rows and columns of a square of four by four values.
inline void transpose(Float4 (&rows)[4]) {
    // a and b hold the first two columns, c and d the last two. All four are complete before rows
    // is overwritten, so it works in place.
    const Float4 a = __builtin_shufflevector(rows[0], rows[1], 0, 4, 1, 5);
    const Float4 b = __builtin_shufflevector(rows[2], rows[3], 0, 4, 1, 5);
    const Float4 c = __builtin_shufflevector(rows[0], rows[1], 2, 6, 3, 7);
    const Float4 d = __builtin_shufflevector(rows[2], rows[3], 2, 6, 3, 7);
    rows[0] = __builtin_shufflevector(a, b, 0, 1, 4, 5);
    rows[1] = __builtin_shufflevector(a, b, 2, 3, 6, 7);
    rows[2] = __builtin_shufflevector(c, d, 0, 1, 4, 5);
    rows[3] = __builtin_shufflevector(c, d, 2, 3, 6, 7);
}

// A short run of several channels, stored frame by frame: for recursive filters, which can only be vectorised
// with a channel in each SIMD lane.
template <size_t laneCount, int32_t longestRun>
class Interleaved {
public:
    // Lanes without a channel are silent.
    void readFrom(const float* const* channels, size_t count, int32_t frames) {
        for (size_t first = 0; first < laneCount; first += 4) {
            const float* sources[4];
            // A missing channel reads from silence, which is longestRun values long; frames must
            // not exceed that.
            for (size_t k = 0; k < 4; ++k) sources[k] = first + k < count ? channels[first + k] : silence;
            int32_t i = 0;
            for (; i + 4 <= frames; i += 4) {
                Float4 square[4];
                for (int32_t k = 0; k < 4; ++k) square[k] = loadFloat4(sources[k] + i);
                transpose(square);
                for (int32_t k = 0; k < 4; ++k) storeFloat4(samples[i + k] + first, square[k]);
            }
            // With 10 frames, two squares cover frames 0 to 7 and this loop takes 8 and 9.
            for (; i < frames; ++i)
                for (size_t k = 0; k < 4; ++k) samples[i][first + k] = sources[k][i];
        }
    }
    // Here count must not exceed laneCount, because the loop follows the channels and not the
    // lanes.
    void writeTo(float* const* channels, size_t count, int32_t frames) const {
        // Takes the lanes that have no channel: with 6 channels, lanes 6 and 7 of the second
        // group.
        float unused[longestRun];
        for (size_t first = 0; first < count; first += 4) {
            float* targets[4];
            for (size_t k = 0; k < 4; ++k) targets[k] = first + k < count ? channels[first + k] : unused;
            int32_t i = 0;
            for (; i + 4 <= frames; i += 4) {
                Float4 square[4];
                for (int32_t k = 0; k < 4; ++k) square[k] = loadFloat4(samples[i + k] + first);
                transpose(square);
                for (int32_t k = 0; k < 4; ++k) storeFloat4(targets[k] + i, square[k]);
            }
            for (; i < frames; ++i)
                for (size_t k = 0; k < 4; ++k) targets[k][i] = samples[i][first + k];
        }
    }

    template <class Floats>
    Floats get(int32_t frame) const {
        Floats lanes;
        // Copies as many lanes as Floats holds, starting at lane 0, so Floats must not be larger
        // than a frame.
        std::memcpy(&lanes, samples[frame], sizeof lanes);
        return lanes;
    }
    template <class Floats>
    void set(int32_t frame, const Floats& lanes, size_t firstLane = 0) {
        // firstLane counts single floats: a Float4 at 4 fills lanes 4 to 7. The end must stay
        // within laneCount.
        std::memcpy(samples[frame] + firstLane, &lanes, sizeof lanes);
    }

private:
    // readFrom and writeTo handle lanes in groups of four and would run past the end of a frame
    // otherwise.
    static_assert(laneCount % 4 == 0);
    static constexpr float silence[longestRun] = {};

    // Starts without defined values: fill a frame before reading it.
    alignas(32) float samples[longestRun][laneCount];
};

}  // namespace Zel::H3M
