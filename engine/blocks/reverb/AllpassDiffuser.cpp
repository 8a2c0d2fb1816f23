/*
 * Moves a line of allpasses to new delays and coefficients, at once or in a glide. The setters
 * store targets and startGlide turns them into steps; processing then calls advanceGlide for each
 * frame until the count is zero.
 */
#include "engine/blocks/reverb/AllpassDiffuser.h"

#include <cmath>

namespace Zel::H3M {

namespace {
constexpr float ease = 1.0f / 200.0f;  // of the distance in each frame: without it the pitch would jump
// Eight times the 200 frames of the easing, which leaves about 1/3000 of a distance for the last
// frame to jump.
constexpr int32_t easingFrames = 1600;
}  // namespace

void AllpassDiffuser::setDelays(const Values& samples, int32_t glide) {
    // Targets are whole samples, as a line at rest reads without interpolation: 243.5 becomes 244.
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
    // Delays and coefficients share this count, so a call without frames also ends a glide of the
    // other. The 1 makes the single step below both arrive and end.
    glideFramesLeft = frames > 0 ? frames + easingFrames : 1;
    const float steps = float(std::max(frames, 1));
    for (int stage = 0; stage < stageCount; ++stage) {
        delaySteps[stage] = (delayTargets[stage] - evenDelays[stage]) / steps;
        coefficientSteps[stage] = (coefficientTargets[stage] - coefficients[stage]) / steps;
    }
    if (frames <= 0) advanceGlide();
}

void AllpassDiffuser::advanceGlide() {
    --glideFramesLeft;
    const bool arrives = glideFramesLeft <= easingFrames, ends = glideFramesLeft == 0;
    for (int stage = 0; stage < stageCount; ++stage) {
        // The last step lands exactly: thousands of rounded ones don't.
        evenDelays[stage] = arrives ? delayTargets[stage] : evenDelays[stage] + delaySteps[stage];
        coefficients[stage] =
            arrives ? coefficientTargets[stage] : coefficients[stage] + coefficientSteps[stage];
        delays[stage] =
            ends ? delayTargets[stage] : delays[stage] + (evenDelays[stage] - delays[stage]) * ease;
        reads[stage] = int32_t(delays[stage]);
    }
}

}  // namespace Zel::H3M
