/*
 * Converts each envelope sample to a log level, finds the reduction that the static curve asks for
 * there, and turns it back into a linear gain.
 */
#include "fixed_block_fx/dynamics/GainComputer.h"

#include <cmath>

namespace Zel::FixedBlock {

namespace {

float toLogLevel(float amplitude) {
    // Silence has no logarithm, so it gets a level far below the threshold.
    return amplitude <= 0.0f ? -1000.0f : std::log10(amplitude);
}

}  // namespace

GainComputer::GainComputer(float threshold, float slope, float kneeHalfWidth)
    : threshold(threshold), slope(slope), knee{threshold, threshold, 0.0f, 0.0f, 0.0f} {
    if (kneeHalfWidth >= 0.5f) knee = computeSoftKnee(threshold, slope, kneeHalfWidth);
}

float GainComputer::computeGainReduction(float level) const {
    const float headroom = threshold - level;
    // Above the knee, a threshold of -1, a slope of 0.25 and a level of 0 give -1 + 0.25 = -0.75,
    // a cut of 15 dB.
    if (level > knee.kneeHigh) return headroom - headroom * slope;
    return level > knee.kneeLow ? knee.at(level) - level : 0.0f;
}

MonoBlock GainComputer::gainsFor(const MonoBlock& envelope) const {
    MonoBlock gains;
    for (int n = 0; n < blockFrames; ++n) {
        const float reduction = computeGainReduction(toLogLevel(envelope[n]));
        gains[n] = reduction == 0.0f ? 1.0f : float(std::pow(10.0, double(reduction)));
    }
    return gains;
}

}  // namespace Zel::FixedBlock
