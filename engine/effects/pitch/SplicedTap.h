#pragma once

#include <algorithm>

namespace Zel::H3M {

// A tap of a delay ring that plays at another pitch, so that it runs out of the ring sooner or later. Before
// it does, the sound crossfades to a second tap some periods away, which then takes over. All delays are in
// samples, and `drift` is how much they shrink in each.
struct SplicedTap {
    float delay = 0.0f;
    float nextDelay = 0.0f;  // of the second tap
    float fade = 1.0f;       // 0 this tap, 1 the second
    float fadeStep = 0.0f;   // 0 when no crossfade runs

    void reset(float newDelay = 0.0f) { *this = {newDelay, newDelay}; }
    bool isSplicing() const { return fadeStep != 0.0f; }

    void move(float drift) {
        delay -= drift;
        fade += fadeStep;
    }
    void splice(float newDelay, float length) {
        nextDelay = newDelay;
        fade = fadeStep = 1.0f / std::max(length, 1.0f);
    }
    void finishSplice(float drift) { reset(nextDelay - drift); }

    // Reads with read(delay); once for each sample, after all else.
    template <class Read>
    auto play(float drift, Read read) {
        auto sound = read(delay);
        if (fade < 1.0f) {
            nextDelay -= drift;
            const float rest = 1.0f - fade;
            const auto next = read(nextDelay);
            sound = next + (sound - next) * (rest * rest * (3.0f - 2.0f * rest));
        }
        return sound;
    }
};

}  // namespace Zel::H3M
