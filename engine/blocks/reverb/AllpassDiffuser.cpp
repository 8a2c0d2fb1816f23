#include "engine/blocks/reverb/AllpassDiffuser.h"

#include <cmath>

namespace Zel::H3M {

void AllpassDiffuser::setDelays(const Values& samples, int32_t glide) {
    for (int stage = 0; stage < stageCount; ++stage)
        delayTargets[stage] =
            std::clamp(std::floor(samples[stage] + 1.0f), 1.0f, float(getLongestDelay(stage)));
    startGlide(glide);
}

void AllpassDiffuser::setCoefficients(const Values& values, int32_t glide) {
    coefficientTargets = values;
    startGlide(glide);
}

void AllpassDiffuser::startGlide(int32_t frames) {
    glideFramesLeft = std::max(frames, 1);
    for (int stage = 0; stage < stageCount; ++stage) {
        delaySteps[stage] = (delayTargets[stage] - delays[stage]) / float(glideFramesLeft);
        coefficientSteps[stage] = (coefficientTargets[stage] - coefficients[stage]) / float(glideFramesLeft);
    }
    if (frames <= 0) advanceGlide();
}

void AllpassDiffuser::advanceGlide() {
    const bool ends = --glideFramesLeft == 0;  // the last step lands exactly: thousands of rounded ones don't
    for (int stage = 0; stage < stageCount; ++stage) {
        delays[stage] = ends ? delayTargets[stage] : delays[stage] + delaySteps[stage];
        coefficients[stage] =
            ends ? coefficientTargets[stage] : coefficients[stage] + coefficientSteps[stage];
        reads[stage] = int32_t(delays[stage]);
    }
}

}  // namespace Zel::H3M
