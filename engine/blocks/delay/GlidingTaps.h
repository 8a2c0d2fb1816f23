#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

#include "engine/blocks/delay/DelayRing.h"

namespace Zel::H3M {

// The read taps of a reverb's delay lines. They glide to new delays within about a second, so that a room
// grows while it sounds: its tail bends a little, but loses nothing, as it would by crossfades.
//
//     taps.readAhead(0, ring, echoes, frames);  // no more than taps.getLongestRun()
//     ring.pushRun(samples, frames);
//     taps.advance(frames);
template <size_t tapCount>
class GlidingTaps {
public:
    void prepare(float sampleRate) {
        haste = 1.0 / (0.15 * double(sampleRate));
        settle();
    }

    // Audio.
    void set(size_t tap, int32_t delay) { taps[tap].target = delay; }  // samples, below the ring's length
    void settle() {                                                    // at once
        for (Tap& tap : taps) tap = {double(tap.target), 0.0, tap.target};
    }
    void advance(int32_t frames) {
        for (Tap& tap : taps)
            if (!tap.isSteady()) tap.glide(frames, haste);
    }

    // How many frames can be read ahead before a tap would need one of them.
    int32_t getLongestRun() const {
        double longest = 1e6;
        for (const Tap& tap : taps)
            longest = std::min(longest, tap.isSteady() ? tap.now : (tap.now - 2.0) / (1.0 + highestSpeed));
        return std::max(int32_t(longest), 1);
    }
    // For a run that is yet to be pushed.
    void readAhead(size_t index, const DelayRing& ring, float* samples, int32_t frames) const {
        const Tap& tap = taps[index];
        if (tap.isSteady()) return ring.readRun(tap.target, samples, frames);
        for (int32_t i = 0; i < frames; ++i) samples[i] = ring.readCubic(tap.at(i) - float(i));
    }
    // Off its place by fractions of samples; the delays stay within the ring.
    void readAhead(size_t index, const DelayRing& ring, const float* shifts, float* samples,
                   int32_t frames) const {
        const Tap& tap = taps[index];
        const float longest = float(ring.getLength() - 1);
        for (int32_t i = 0; i < frames; ++i)
            samples[i] = std::clamp(tap.at(i) + shifts[i], 0.0f, longest) - float(i);
        for (int32_t i = 0; i < frames; ++i) samples[i] = ring.read(samples[i]);
    }
    // For a run that was just pushed. The ring is longer than the delay by the run. A gliding tap is a little
    // dull here, which nobody hears in what doesn't come back.
    void readBehind(size_t index, const DelayRing& ring, float* samples, int32_t frames) const {
        const Tap& tap = taps[index];
        if (tap.isSteady()) return ring.readRun(tap.target + frames - 1, samples, frames);
        for (int32_t i = 0; i < frames; ++i) samples[i] = ring.read(tap.at(i) + float(frames - 1 - i));
    }

private:
    static constexpr double highestSpeed = 0.5;

    // Moves like a damped spring: it starts and arrives softly, wherever it is sent meanwhile.
    struct Tap {
        double now = 0.0, speed = 0.0;  // samples; samples in each frame
        int32_t target = 0;

        bool isSteady() const { return now == double(target) && speed == 0.0; }
        float at(int32_t frame) const { return float(now) + float(speed) * float(frame); }
        void glide(int32_t frames, double haste) {
            now += speed * frames;
            const double distance = double(target) - now;
            speed += (haste * distance - 2.0 * speed) * haste * frames;
            speed = std::clamp(speed, -highestSpeed, highestSpeed);
            if (std::abs(distance) < 0.001 && std::abs(speed) < 1e-5) *this = {double(target), 0.0, target};
        }
    };

    std::array<Tap, tapCount> taps;
    double haste = 0.0;  // per frame
};

}  // namespace Zel::H3M
