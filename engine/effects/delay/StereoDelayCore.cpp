/*
 * Sets up the two delay lines and turns times and frequencies into the whole-sample taps and
 * filter coefficients that read and write use for each frame.
 */
#include "engine/effects/delay/StereoDelayCore.h"

#include "engine/blocks/filters/OnePole.h"

namespace Zel::H3M {

void StereoDelayCore::prepare(float newSampleRate) {
    sampleRate = newSampleRate;
    const auto length = int32_t(longestSeconds * sampleRate) + 64;
    left.prepare(length);
    right.prepare(length);
    taps.prepare(sampleRate);
    release = -std::expm1(-10.0f / sampleRate);
}

void StereoDelayCore::settle() {
    taps.settle();
    taps.forget();
    snapSmoothers(feedback, crossing, lowCut, highCut);
    leftCuts = rightCuts = {};
    // A peak left over from before would turn down the first new echoes.
    excess = 0.0f;
}

// A tap is read before its line gets the next sample: the sample at index 0 is one sample old by then.
void StereoDelayCore::setTimes(float leftTime, float rightTime) {
    const float longest = longestSeconds * sampleRate;
    // Rounded and then made an index: 100.4 samples become 100 and so index 99, and the shortest
    // time, 1, becomes index 0.
    taps.set(0, int32_t(std::clamp(leftTime, 1.0f, longest) + 0.5f) - 1);
    taps.set(1, int32_t(std::clamp(rightTime, 1.0f, longest) + 0.5f) - 1);
}

void StereoDelayCore::setCuts(float lowHz, float highHz) {
    lowCut.set(onePoleCoefficient(lowHz / sampleRate));
    // With a coefficient of 1 the lowpass follows its input exactly, so nothing is dulled.
    highCut.set(highHz < 19900.0f ? onePoleCoefficient(highHz / sampleRate) : 1.0f);
}

void StereoDelayCore::beginRun(float smoothingSpeed) {
    beginSmoothers(smoothingSpeed, feedback, crossing, lowCut, highCut);
}

}  // namespace Zel::H3M
