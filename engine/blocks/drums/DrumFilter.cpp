/*
 * Turns a hit's settings into filter state, then derives the two coefficients from the current
 * envelope. After setup both are 0, which holds the stages at silence, so updateCoefficients or
 * setCoefficients must come before process.
 */
#include "engine/blocks/drums/DrumFilter.h"

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

void DrumFilter::setup(const Settings& settings) {
    *this = DrumFilter();
    output = settings.output;
    mono = settings.mono;
    mix = settings.mix;
    logCutoff = 8.0f * settings.cutoff + 3.1514f - std::log(settings.sampleRate);
    resonance = settings.resonance * 1.06f;
    envelope = 1.0f;
    envelopeCoefficient =
        1.0f - std::exp(-std::exp(6.0f - 8.0f * settings.envelopeDecay) / settings.sampleRate);
    envelopeDepth = settings.envelopeDepth;
}

DrumFilter::Coefficients DrumFilter::updateCoefficients() {
    // Adding logarithms multiplies: depth 1 at envelope 1 raises the cutoff 2.7-fold.
    const float cutoff = std::min(std::exp(envelopeDepth * envelope + logCutoff), 0.5f);
    const float distance = (cutoff - 0.366f) * (cutoff - 0.366f);
    coefficients.stage = cutoff + 0.8f * cutoff * (1.0f - cutoff);
    coefficients.feedback = ((20.0f * distance + 7.0f) * distance + 2.5f) * (1.0f - cutoff) * resonance;
    return coefficients;
}

}  // namespace Zel::H3M
