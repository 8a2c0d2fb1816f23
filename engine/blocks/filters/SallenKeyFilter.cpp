/*
 * Computes the coefficients of the feedback loops that process solves without a delay, and only
 * when a setting changes.
 */
#include "engine/blocks/filters/SallenKeyFilter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Zel::H3M {

void SallenKeyFilter::setCutoffAndResonance(float cyclesPerSample, float newResonance) {
    if (cyclesPerSample == cutoff && newResonance == resonance) return;
    cutoff = cyclesPerSample;
    resonance = newResonance;
    const float t = std::tan(std::numbers::pi_v<float> * std::clamp(cutoff, 0.0f, 0.499f));
    const float d = 1.0f / (1.0f + t);
    k = 1.283f * resonance + 0.707f;
    g = t * d;
    // Solves the loop for its own input. The divisor is 1 - k g (1 - g), and with k up to 1.99 it
    // stays above 0.5.
    normalisation = 1.0f / (1.0f - k * g + k * g * g);
    feedbackB = (1.0f - g) * k * d;
    feedbackC = -d;
    feedbackE = -g * d;
    feedbackF = d;
}

void SallenKeyFilter::setStageStates(float value) {
    for (TptOnePole* stage : {&a, &b, &c, &d, &e, &f}) stage->state = value;
}

}  // namespace Zel::H3M
