#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "engine/core/Codes.h"

namespace Zel::H3M {

// Joins the sounds before and after a change that takes effect from one sample to the next. The old sound
// goes on for 4 ms as its own reflection, while the new one fades in. Neither gets louder than it was.
//
//     seam.cut();                                  // where the sound changes at once
//     seam.sew(outputs, channels, frames, offset)  // at the end of each block that sounds
class Seam {
public:
    void prepare(float sampleRate) {
        length = std::clamp(int32_t(0.004f * sampleRate), 1, longest);
        forget();
    }
    void forget() {  // nothing has sounded
        position = length;
        soundingChannels = 0;
        isCut = false;
    }
    void cut() { isCut = true; }
    void sew(float* const* outputs, int32_t channels, int32_t frames, int32_t offset) {
        if (frames <= 0) return;
        if (soundingChannels == 0) isCut = false;
        if (soundingChannels < channels) {
            std::fill(sides + soundingChannels, sides + channels, Side{});
            soundingChannels = channels;
        }
        if (isCut) position = 0;
        const int32_t fading = std::min(frames, length - position);
        for (int32_t channel = 0; channel < channels; ++channel) {
            Side& side = sides[channel];
            float* samples = outputs[channel] + offset;
            if (isCut) reflect(side);
            for (int32_t i = 0; i < fading; ++i) {
                const float old = side.old[position + i];
                samples[i] = old + fade(position + i) * (samples[i] - old);
            }
            const int32_t kept = 2 * length, added = std::min(frames, kept);
            std::copy(side.past + added, side.past + kept, side.past);
            std::copy_n(samples + frames - added, added, side.past + kept - added);
        }
        position += fading;
        isCut = false;
    }

private:
    static constexpr int32_t longest = 384;

    struct Side {
        float past[2 * longest] = {};  // the last 2 * length samples, newest last
        float old[longest] = {};       // what fades out
    };

    float fade(int32_t i) const {  // 0 to 1, a smooth step
        const float t = float(i + 1) / float(length + 1);
        return t * t * (3.0f - 2.0f * t);
    }
    // Upside down at first, which keeps the slope, then more and more upright, which keeps the level.
    void reflect(Side& side) const {
        const float* newest = side.past + 2 * length - 1;
        float peak = 0.0f;
        for (int32_t i = 0; i < 2 * length; ++i) peak = std::max(peak, std::fabs(side.past[i]));
        for (int32_t i = 0; i < length; ++i) {
            const float mirrored = newest[-1 - i];
            side.old[i] = std::clamp(2.0f * (*newest - mirrored) * (1.0f - fade(i)) + mirrored, -peak, peak);
        }
    }

    Side sides[Channel::count];
    int32_t soundingChannels = 0;  // have been heard before
    int32_t length = 1;            // of the fade, samples
    int32_t position = 1;          // in the fade; length when it is over
    bool isCut = false;
};

}  // namespace Zel::H3M
