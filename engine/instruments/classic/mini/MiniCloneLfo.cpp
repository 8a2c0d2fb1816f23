/*
 * Fills a buffer with one LFO value per frame: the cycle supplies a phase from -1 to 1, the
 * current shape maps it to 0 to 1, and the settings scale and shift the result.
 */
#include "engine/instruments/classic/mini/MiniCloneLfo.h"

#include <cmath>

namespace Zel::H3M {

namespace {

// The first six patterns go low, middle, high, middle; the other six leave out the last step.
float stepValueAt(float phase, int32_t pattern) {
    constexpr struct {
        float low, high;
    } levels[] = {
        {0.0f, 1.0f},         {1.0f / 3, 5.0f / 6}, {5.0f / 12, 17.0f / 24}, {5.0f / 12, 13.0f / 24},
        {1.0f / 3, 5.0f / 8}, {3.0f / 8, 2.0f / 3}};
    // Pattern 7 takes pair 1: it steps through 1/3, 1/2 and 5/6, each for a third of the cycle.
    const auto [low, high] = levels[pattern % 6];
    if (pattern < 6) return phase < -0.5f ? low : phase >= 0.0f && phase < 0.5f ? high : 0.5f;
    return phase < -1.0f / 3 ? low : phase < 1.0f / 3 ? 0.5f : high;
}

}  // namespace

inline float MiniCloneLfo::valueAt(float phase) const {
    switch (shape) {
        case RampUp:
            return 0.5f + 0.5f * phase;
        case RampDown:
            return 0.5f - 0.5f * phase;
        case Triangle:
            return std::abs(phase);
        case Sine:
            // Two parabolas stand in for the sine: phase -0.5 gives 0, phase 0 gives 0.5 and phase
            // 0.5 gives 1.
            return 2.0f * phase * (1.0f - std::abs(phase)) + 0.5f;
        case Square:
            return phase < 0.0f ? 0.0f : 1.0f;
        case Random:
            return cycle.random;
        case SmoothRandom:
            return cycle.smoothRandomAt(phase);
        default:
            return stepValueAt(phase, shape - FirstSteps);
    }
}

void MiniCloneLfo::render(const Mini::Settings& settings, float* __restrict out, int32_t frames) {
    const bool isRandom = settings.lfoShape == Random || settings.lfoShape == SmoothRandom;
    // Draws on entering a random shape, also from the other random one, so that it doesn't start
    // on old values. This needs the previous shape, so it comes before the assignment.
    if (isRandom && shape != settings.lfoShape) cycle.drawRandom();
    shape = settings.lfoShape;
    cycle.setRate(settings.lfoCyclesPerSample);
    for (int32_t i = 0; i < frames; ++i)
        out[i] = valueAt(cycle.tick(isRandom)) * settings.lfoScale + settings.lfoOffset;
}

}  // namespace Zel::H3M
