#include "engine/blocks/filters/CombPhaser.h"

#include "engine/blocks/filters/OnePole.h"

namespace Zel::H3M {

void CombPhaser::reset(float newSampleRate) {
    sampleRate = newSampleRate;
    writeIndex = 0;
    wholeDelay = 1;
    delayFraction = dc = limited = 0.0f;
    halves[0] = halves[1] = {};
    gain = 1.0f;
    dcCoefficient = onePoleCoefficient(20.0f / sampleRate);
    attack = onePoleCoefficient(50.0f / sampleRate);
    recovery = onePoleCoefficient(5.0f / sampleRate);
}

void CombPhaser::setComb(float cyclesPerSample, float resonance) {
    const float delay = std::min(1.0f / cyclesPerSample, float(lineSize - 1));
    wholeDelay = int32_t(delay);
    delayFraction = delay - float(wholeDelay);
    feedback = 0.97f * resonance;
}

void CombPhaser::setPhaser(float position, float resonance) {
    const float radiansPerSample = 6.2831855f / sampleRate * std::exp(4.605f + 4.605f * position);
    allpass = std::max(1.0f - radiansPerSample, -0.97f);  // at low sample rates it would pass -1
    feedback = 0.97f * resonance;
}

}  // namespace Zel::H3M
