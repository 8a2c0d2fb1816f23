#pragma once

#include <algorithm>
#include <array>

#include "engine/core/H3ProcessContext.h"
#include "engine/instruments/common/Portamento.h"
#include "engine/instruments/granular/GranularParameters.h"

namespace Zel::H3M::Granular {

class GrainSource;

inline constexpr int32_t tickSamples = 64;  // between two updates of a voice's modulation

// A time as a count that can't overflow, however slow the song is.
inline int32_t toCount(double steps) {
    return int32_t(std::min(steps, 1e9));
}

// What the instrument keeps for all of its voices. Audio thread.
struct SharedState {
    float value(int32_t index) const { return values[size_t(index)]; }
    int32_t step(int32_t index) const { return steps[size_t(index)]; }
    bool isOn(int32_t index) const { return value(index) > 0.5f; }

    const GrainSource& source;
    const H3ProcessContext* context;
    std::array<float, parameterCount> values{};  // normalised
    std::array<int32_t, parameterCount> steps{};
    float vaPitchFactor = 1.0f;

    float modWheel = 0.0f;
    float bend = 0.0f;  // -1 to 1
    float bendFactor = 1.0f;
    GlideSource glideSource{};  // the voices write it
};

}  // namespace Zel::H3M::Granular
