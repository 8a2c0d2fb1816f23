#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/blocks/maths/CubicShares.h"
#include "engine/core/H3AudioBuffer.h"

namespace Zel::H3M {

// Interpolates a delay line between its cells q, q + 1 and q + 2, `fraction` behind q, as the sum of two
// readings `width` apart: its gain is 2. Width 0.5 plays at the original pitch.
inline float spreadRead(const float* q, float fraction, float width = 0.5f) {
    if (fraction + width <= 1.0f) return 2.0f * (q[0] + (fraction + 0.5f * width) * (q[1] - q[0]));
    return (1.0f - fraction) * q[0] + (2.0f - width) * q[1] + (fraction + width - 1.0f) * q[2];
}

// A delay line in a ring buffer whose write index counts down, so that a delay of n is n cells further on.
// Guard cells after its end repeat the first ones: interpolation never has to wrap.
class DelayRing {
public:
    static constexpr int32_t guards = 4;

    // For prepare: allocates when the length changed, and always clears.
    void prepare(int32_t newLength) {
        length = newLength;
        cells.setSize(length, guards, true);
        newest = 0;
    }
    void clear() { std::fill_n(cells.get(), length > 0 ? length + guards : 0, 0.0f); }
    void push(float sample) {
        if (--newest < 0) {
            newest = length - 1;
            for (int32_t i = 0; i < guards; ++i) cells[length + i] = cells[i];
        }
        cells[newest] = sample;
    }
    void pushRun(const float* samples, int32_t frames) {
        for (int32_t done = 0; done < frames;) {
            push(samples[done++]);  // wraps where it must
            const int32_t count = std::min(frames - done, newest);
            newest -= count;
            std::reverse_copy(samples + done, samples + done + count, cells.get() + newest);
            done += count;
        }
    }

    // The cell that was written `delay` samples before the newest; up to `guards` more may be read behind it.
    const float* at(int32_t delay) const {  // 0 to length - 1
        const int32_t index = newest + delay;
        return cells.get() + (index < length ? index : index - length);
    }
    // The cell at `delay` and those that were written after it, oldest first: delay + 1 at most.
    void readRun(int32_t delay, float* samples, int32_t frames) const {
        const float* const oldest = at(delay);
        const int32_t count = std::min(frames, int32_t(oldest - cells.get()) + 1);
        std::reverse_copy(oldest + 1 - count, oldest + 1, samples);
        const float* const end = cells.get() + length;
        std::reverse_copy(end - (frames - count), end, samples + count);
    }
    float read(float delay) const {  // linear interpolation
        const auto whole = int32_t(delay);
        const float* q = at(whole);
        return q[0] + (q[1] - q[0]) * (delay - float(whole));
    }
    float readCubic(float delay) const {  // 1 or more: it needs the sample before
        const auto whole = int32_t(std::max(delay, 1.0f));
        return sumOfLanes(cubicShares(delay - float(whole)) * loadFloat4(at(whole - 1)));
    }
    float readSpread(float delay, float width = 0.5f) const {
        const auto whole = int32_t(delay);
        return spreadRead(at(whole), delay - float(whole), width);
    }
    int32_t getLength() const { return length; }

private:
    friend class RampedTap;

    H3AudioBuffer cells;
    int32_t length = 0;
    int32_t newest = 0;
};

// For taps that play at a pitch of their own, 2 * width times that of the input. One that has run out of the
// ring reads its nearest end.
inline float readInterpolatedTap(const DelayRing& ring, float delay, float width) {
    return ring.readSpread(std::max(0.0f, std::min(float(ring.getLength() - 1), delay)), width);
}

// A read head that ramps to a new delay over a number of samples. Its delay never grows faster than time
// passes, so it never plays backwards.
class RampedTap {
public:
    void reset(int32_t newIndex) {
        index = newIndex;
        fraction = 0.0f;
        velocity = -1.0f;
    }
    // Starts a ramp to a delay that it reaches after `samples` samples, each with a push and then a next.
    // Where next comes before push, add 1. The delay stays a little above 0.
    void aim(const DelayRing& ring, float delay, int32_t samples) {
        int32_t distance = index - ring.newest;
        if (distance < 0) distance += ring.length;
        velocity = std::min((delay - fraction - float(distance)) / float(samples) - 1.0f, 0.0f);
    }
    float next(const DelayRing& ring, float width = 0.5f) {
        for (fraction += velocity; fraction < 0.0f; fraction += 1.0f)
            if (--index < 0) index = ring.length - 1;
        return spreadRead(ring.cells.get() + index, fraction, width);
    }

private:
    int32_t index = 0;
    float fraction = 0.0f;
    float velocity = -1.0f;  // of the position, cells per sample; -1 keeps the delay
};

}  // namespace Zel::H3M
