#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "engine/core/H3ProcessContext.h"

// The song's beats in whole samples, as the arpeggiator and the step sequencer count them.
namespace Zel::H3M::Midi {

// Truncates, but forgives rounding errors: a beat of 23999.999999999996 samples has 24000.
inline int64_t wholePart(double count) {
    return int64_t(std::clamp(count + std::copysign(1e-6, count), -1e18, 1e18));
}

inline int64_t samplesIntoBeat(const H3ProcessContext& context) {
    return wholePart((context.position - std::floor(context.position)) * context.samplesPerBeat);
}

// 0 when the block begins on a beat.
inline int64_t samplesToBeat(const H3ProcessContext& context) {
    const int64_t past = samplesIntoBeat(context);
    return past == 0 ? 0 : wholePart(context.samplesPerBeat) - past;
}

// At least 1, and finite without a tempo too.
inline int32_t samplesPerStepAt(float stepsPerSecond, float sampleRate) {
    constexpr float longest = 1e9f;
    return int32_t(stepsPerSecond > 0.0f ? std::clamp(sampleRate / stepsPerSecond, 1.0f, longest) : longest);
}

}  // namespace Zel::H3M::Midi
