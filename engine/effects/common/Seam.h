#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>

#include "engine/core/Codes.h"

namespace Zel::H3M {

// Joins the sounds before and after a change that takes effect from one sample to the next. The old sound
// goes on for 4 ms as its own reflection, while the new one fades in. Neither gets louder than it was, and
// nothing happens where the new sound goes on like the old one.
//
//     seam.cut();                                  // where the sound changes at once
//     seam.apply(outputs, channels, frames, offset)  // at the end of each block that sounds
class Seam {
public:
    void prepare(float sampleRate) {
        length = std::clamp(int32_t(0.004f * sampleRate), 2, longest);
        end = 2 * length;
        forget();
    }
    void forget() {  // nothing has sounded
        position = length;
        soundingChannels = 0;
        isCut = false;
    }
    void cut() { isCut = true; }
    void apply(float* const* outputs, int32_t channels, int32_t frames, int32_t offset) {
        if (frames <= 0) return;
        if (soundingChannels == 0) isCut = false;
        for (; soundingChannels < channels; ++soundingChannels) sides[soundingChannels] = Side{};
        isCut = isCut && !goesOn(outputs, channels, frames, offset);
        if (isCut) position = 0;
        const int32_t fading = std::min(frames, length - position);
        const int32_t added = std::min(frames, 2 * length);
        if (end + added > memory) returnToStart();
        for (int32_t channel = 0; channel < channels; ++channel) {
            Side& side = sides[channel];
            float* samples = outputs[channel] + offset;
            if (isCut) reflect(side);
            for (int32_t i = 0; i < fading; ++i) {
                const float old = side.old[position + i];
                samples[i] = old + fade(position + i) * (samples[i] - old);
            }
            std::copy_n(samples + frames - added, added, side.heard + end);
        }
        end += added;
        position += fading;
        isCut = false;
    }

private:
    static constexpr int32_t longest = 384;
    static constexpr int32_t memory = 4 * longest;

    struct Side {
        float heard[memory] = {};  // up to `end`
        float old[longest] = {};   // what fades out
    };

    // The last 2 * length samples.
    const float* past(const Side& side) const { return side.heard + end - 2 * length; }
    void returnToStart() {
        for (int32_t channel = 0; channel < soundingChannels; ++channel)
            std::copy_n(past(sides[channel]), 2 * length, sides[channel].heard);
        end = 2 * length;
    }

    // Whether the new sound starts without a sharper bend than the old one had.
    bool goesOn(const float* const* outputs, int32_t channels, int32_t frames, int32_t offset) const {
        for (int32_t channel = 0; channel < channels; ++channel) {
            const float* heard = past(sides[channel]);
            const int32_t count = 2 * length;
            float sharpest = 0.001f;  // nobody hears less
            for (int32_t i = 2; i < count; ++i)
                sharpest = std::max(sharpest, std::fabs(heard[i] - 2.0f * heard[i - 1] + heard[i - 2]));
            const float* next = outputs[channel] + offset;
            float before = heard[count - 2], last = heard[count - 1];
            for (int32_t i = 0; i < std::min(frames, length / 2); ++i) {
                if (std::fabs(next[i] - 2.0f * last + before) > 2.0f * sharpest) return false;
                before = std::exchange(last, next[i]);
            }
        }
        return true;
    }
    float fade(int32_t i) const {  // 0 to 1, a smooth step
        const float t = float(i + 1) / float(length + 1);
        return t * t * (3.0f - 2.0f * t);
    }
    // The past backwards. It would turn round in a sharp corner; a short bend makes the slope go on first.
    // The steeper the sound, the shorter.
    void reflect(Side& side) const {
        const float* newest = side.heard + end - 1;
        const float slope = newest[0] - newest[-1];
        float peak = 0.0f;
        for (int32_t i = 0; i < 2 * length; ++i) peak = std::max(peak, std::fabs(newest[-i]));
        const float bend = std::max(6.0f / float(length), std::fabs(slope) / (1.7f * peak + 1e-9f));
        for (int32_t i = 0; i < length; ++i) {
            const float steps = float(i + 1), rest = std::max(1.0f - steps * bend, 0.0f);
            side.old[i] = std::clamp(newest[-1 - i] + 2.0f * slope * steps * rest * rest, -peak, peak);
        }
    }

    Side sides[Channel::count];
    int32_t soundingChannels = 0;  // have been heard before
    int32_t length = 1;            // of the fade, samples
    int32_t position = 1;          // in the fade; length when it is over
    int32_t end = 2;               // of what was heard
    bool isCut = false;
};

}  // namespace Zel::H3M
