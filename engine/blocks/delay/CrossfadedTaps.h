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
//
// It is much faster to work on a run of frames at once. In a feedback loop:
//
//     taps.readAhead(0, ring, echoes, frames);  // no more than taps.getLongestRun()
//     ring.pushRun(samples, frames);
//     taps.advance(frames);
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
    void advance(int32_t frames) {  // as so many calls of next
        if (position + 2.0f * step * float(frames) < 1.0f) {
            for (int32_t i = 0; i < frames; ++i) position += step;
            age = std::min(age + frames, longestAge);
        } else {
            for (int32_t i = 0; i < frames; ++i) next();
        }
    }

    float read(size_t tap, const DelayRing& ring) const { return readWhole(tap, ring, 0); }
    // Off its place by a fraction of samples; the delay stays within the ring.
    float read(size_t tap, const DelayRing& ring, float shift) const {
        return readShifted(tap, ring, shift, 0);
    }

    // How many frames can be read ahead before a tap would need one of them. lowestShift: 0 or below.
    int32_t getLongestRun(float lowestShift = 0.0f) const {
        int32_t shortest = longestAge;
        for (const Tap& tap : taps) shortest = std::min({shortest, tap.before, tap.now, tap.target});
        return std::max(shortest + int32_t(lowestShift), 1);
    }
    // For a run that is yet to be pushed: what read returns before each frame's push and next.
    void readAhead(size_t tap, const DelayRing& ring, float* samples, int32_t frames) const {
        if (isSteady(tap)) return ring.readRun(taps[tap].now, samples, frames);
        auto single = only(tap);
        for (int32_t i = 0; i < frames; ++i, single.next()) samples[i] = single.readWhole(0, ring, -i);
    }
    void readAhead(size_t tap, const DelayRing& ring, const float* shifts, float* samples,
                   int32_t frames) const {
        const float delay = float(taps[tap].now), longest = float(ring.getLength() - 1);
        const auto isTooOld = [&](float shift) { return delay + shift >= float(age); };
        if (isSteady(tap) && (age >= ring.getLength() || std::none_of(shifts, shifts + frames, isTooOld))) {
            for (int32_t i = 0; i < frames; ++i)
                samples[i] = std::clamp(delay + shifts[i], 0.0f, longest) - float(i);
            for (int32_t i = 0; i < frames; ++i) samples[i] = ring.read(samples[i]);
            return;
        }
        auto single = only(tap);
        for (int32_t i = 0; i < frames; ++i, single.next())
            samples[i] = single.readShifted(0, ring, shifts[i], -i);
    }
    // For a run that was just pushed: what read returns after each frame's push and next. The ring is longer
    // than the delay by the run.
    void readBehind(size_t tap, const DelayRing& ring, float* samples, int32_t frames) const {
        if (isSteady(tap)) return ring.readRun(taps[tap].now + frames - 1, samples, frames);
        auto single = only(tap);
        for (int32_t i = 0; i < frames; ++i) {
            single.next();
            samples[i] = single.readWhole(0, ring, frames - 1 - i);
        }
    }

private:
    template <size_t>
    friend class CrossfadedTaps;

    static constexpr int32_t longestAge = 1 << 30;

    struct Tap {
        int32_t before = 0, now = 0, target = 0;  // samples
    };

    bool isSteady(size_t index) const {
        const Tap& tap = taps[index];
        return tap.before == tap.now && tap.now == tap.target && tap.now < age;
    }
    // A copy of one tap, which can go through a run by itself.
    CrossfadedTaps<1> only(size_t tap) const {
        CrossfadedTaps<1> single;
        single.taps[0] = {taps[tap].before, taps[tap].now, taps[tap].target};
        single.position = position;
        single.step = step;
        single.isFading = isFading;
        single.age = age;
        return single;
    }

    // lead: by how many pushes the ring is ahead of the taps.
    float readWhole(size_t tap, const DelayRing& ring, int32_t lead) const {
        return fade(taps[tap], [&](int32_t delay) { return delay < age ? *ring.at(delay + lead) : 0.0f; });
    }
    float readShifted(size_t tap, const DelayRing& ring, float shift, int32_t lead) const {
        return fade(taps[tap], [&](int32_t delay) {
            const float moved = std::clamp(float(delay) + shift, 0.0f, float(ring.getLength() - 1));
            return moved < float(age) ? ring.read(moved + float(lead)) : 0.0f;
        });
    }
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
