#pragma once

#include <cmath>
#include <cstdint>

#include "engine/voices/H3Voice.h"

namespace Zel::H3M {

// Where a voice was cut off, its last output fades away instead of jumping to nothing.
struct Declick {
    static constexpr float defaultDecay = 0.9f;  // factor per sample

    float left = 0.0f;
    float right = 0.0f;

    void add(const H3Voice& voice) {
        left += voice.lastLeft;
        right += voice.lastRight;
    }

    // Returns whether there was anything to add.
    bool apply(float* leftOutput, float* rightOutput, int32_t frames, float decay = defaultDecay) {
        if (left == 0.0f && right == 0.0f) return false;
        for (int32_t i = 0; i < frames; ++i) {
            leftOutput[i] += left;
            rightOutput[i] += right;
            left *= decay;
            right *= decay;
        }
        if (std::abs(left) < 0.000001f) left = 0.0f;
        if (std::abs(right) < 0.000001f) right = 0.0f;
        return true;
    }
};

}  // namespace Zel::H3M
