#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "engine/blocks/delay/DelayRing.h"

namespace Zel::H3M {

// Read taps of delay lines. A new delay comes in by a crossfade of 80 ms, so that it neither clicks nor bends
// the pitch; a change that arrives meanwhile follows in the next one.
//
//     ring.push(x);  // for each sample; of one ring or several
//     taps.next();
//     const float echo = taps.read(0, ring);
template <size_t tapCount>
class CrossfadedTaps {
public:
    void prepare(float sampleRate) {  // jumps to the target and forgets the history
        step = 1.0f / (0.08f * sampleRate);
        settle();
        forget();
    }

    // Audio.
    void set(size_t tap, int32_t delay) { taps[tap].target = delay; }  // samples, below the ring's length
    int32_t getTarget(size_t tap) const { return taps[tap].target; }
    void settle() {  // at once
        for (Tap& tap : taps) tap.before = tap.now = tap.target;
        position = 0.0f;
        isFading = false;
    }
    void forget() { age = 0; }  // the rings count as silent until now

    void next() {
        age = std::min(age + 1, longestAge);
        position += step;
        if (position <= 1.0f) return;
        position = 0.0f;
        isFading = false;
        for (Tap& tap : taps) {
            tap.before = tap.now;
            tap.now = tap.target;
            isFading = isFading || tap.before != tap.now;
        }
    }
    float read(size_t tap, const DelayRing& ring) const {
        return fade(taps[tap], [&](int32_t delay) { return delay < age ? *ring.at(delay) : 0.0f; });
    }
    // Reads at a fractional offset from the tap; the delay stays within the ring.
    float read(size_t tap, const DelayRing& ring, float shift) const {
        return fade(taps[tap], [&](int32_t delay) {
            const float moved = std::clamp(float(delay) + shift, 0.0f, float(ring.getLength() - 1));
            return moved < float(age) ? ring.read(moved) : 0.0f;
        });
    }

private:
    static constexpr int32_t longestAge = 1 << 30;

    struct Tap {
        int32_t before = 0, now = 0, target = 0;  // samples
    };

    template <class Read>
    float fade(const Tap& tap, const Read& at) const {
        const float now = at(tap.now);
        if (!isFading) return now;
        const float before = at(tap.before);
        return before + position * (now - before);
    }

    std::array<Tap, tapCount> taps;
    float position = 0.0f;  // of the crossfade, 0..1; always runs
    float step = 0.0f;
    bool isFading = false;
    int32_t age = 0;  // samples since the rings were forgotten
};

}  // namespace Zel::H3M
