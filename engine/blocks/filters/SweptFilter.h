#pragma once

#include <cmath>
#include <cstdint>
#include <numbers>

#include "engine/blocks/smoothing/GlidingSplit.h"

namespace Zel::H3M {

// A 12 dB low-pass or high-pass for both sides whose cutoff and Q glide to each new setting. At rest it
// sounds like a biquad of the same Q, but as a state-variable filter in TPT form it can be retuned as far and
// as often as you like: a biquad would burst at that. Audio thread.
class SweptFilter {
public:
    enum Kind { Lowpass, Highpass };

    explicit SweptFilter(Kind kind, float q = 0.7071068f)
        : isHighpass(kind == Highpass), damping(1.0f / q), targetDamping(damping) {}

    void prepare(float newSampleRate) {
        sampleRate = newSampleRate;
        frequency.prepare(sampleRate);
    }
    void setFrequency(float hz) { frequency.set(2.0f * hz / sampleRate); }
    void setQ(float q) { targetDamping = 1.0f / q; }
    void settle() {  // in silence: the last settings are there at once
        damping = targetDamping;
        frequency.snap();
        tune();
        sides[0] = sides[1] = {};
    }
    void process(float& left, float& right) {  // in place
        if (frequency.next()) tune();
        if (damping != targetDamping) moveDamping();
        left = sides[0].process(left, *this);
        right = sides[1].process(right, *this);
    }

private:
    struct Side {
        float first = 0.0f, second = 0.0f;

        float process(float x, const SweptFilter& f) {
            const float high = (x - (f.damping + f.g) * first - second) * f.normaliser;
            const float band = f.g * high + first, low = f.g * band + second;
            first = band + f.g * high;
            second = low + f.g * band;
            return f.isHighpass ? high : low;
        }
    };

    void tune() {
        g = std::tan(0.5f * std::numbers::pi_v<float> * frequency.get());
        normalise();
    }
    void moveDamping() {
        const float distance = targetDamping - damping;
        damping = std::fabs(distance) < 0.0001f ? targetDamping : damping + distance * (50.0f / sampleRate);
        normalise();
    }
    void normalise() { normaliser = 1.0f / (1.0f + g * (damping + g)); }

    bool isHighpass;
    float damping, targetDamping;  // 1 / Q
    float sampleRate = 44100.0f;
    GlidingSplit frequency;
    float g = 0.0f, normaliser = 1.0f;
    Side sides[2];
};

}  // namespace Zel::H3M
