#pragma once

#include <algorithm>

namespace Zel::H3M::Mini {

// Bends softly towards 1, which it reaches at 1.5.
inline float saturate(float x) {
    x = std::clamp(x, -1.5f, 1.5f);
    return x - x * x * (4.0f / 27.0f * x);
}

// The two four-pole ladders of MiniClone. Both take two steps a sample, and oscillate at a resonance of 1.
// Cutoffs are in cycles per sample, below 0.5.

// Feeds back the mean of its last two outputs, and saturates in every other step.
class ModernLadder {
public:
    float process(float x, float cutoff, float resonance) {
        const float f = cutoff, feedback = 2.1f * resonance;
        const float g = (((4.310785f - 1.8571973f * f) * f - 4.7885914f) * f + 3.1329901f) * f;
        const float before = poles[3];
        const float between = step(saturate(x - (before + previous) * feedback), g);
        const float after = step(x - (between + previousBetween) * feedback, g);
        previous = before;
        previousBetween = between;
        return saturate((0.75f * feedback + 1.0f) * after);
    }

private:
    float step(float x, float g) {
        for (float& pole : poles) x = pole = pole * (1.0f - g) + x * g;
        return x;
    }

    float poles[4] = {};
    float previous = 0.0f, previousBetween = 0.0f;
};

// Has zero-delay feedback with a saturated input, in a predictor and a corrector step.
class ClassicLadder {
public:
    float process(float x, float cutoff, float resonance) {
        const float w = 1.5707964f * cutoff, feedback = 4.1f * resonance + 1.0f;
        const float g = (w * w - 15.0f) * w / ((w + 6.0f) * w * w - (w + 1.0f) * 15.0f);  // tan / (1 + tan)
        const float stored = (((states[0] * g + states[1]) * g + states[2]) * g + states[3]) * (1.0f - g);
        const float input =
            saturate((feedback + 1.0f) * x - stored * feedback) / (g * g * g * g * feedback + 1.0f);
        step(input, g);
        return step(input, g);
    }

private:
    float step(float x, float g) {
        for (float& state : states) {
            x = state * (1.0f - g) + x * g;
            state = 2.0f * x - state;
        }
        return x;
    }

    float states[4] = {};
};

}  // namespace Zel::H3M::Mini
