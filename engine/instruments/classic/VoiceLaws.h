#pragma once

#include <cmath>
#include <cstdint>

// What the voices of H3Synth and ModernAnalogV2 have in common.
namespace Zel::H3M::VoiceLaws {

inline constexpr int32_t controlPeriod = 32;     // samples
inline constexpr float semitone = 0.057762265f;  // ln 2 / 12: pitches are natural logarithms
inline constexpr float twiceMiddleCHz = 523.25116f;

struct PannedGain {
    float left = 0.0f;
    float right = 0.0f;

    float sum() const { return left + right; }
};

// position: 0 to 1. Each side gets half of the gain in the centre, and one side 0.7071 of it at the ends.
inline PannedGain panned(float gain, float position) {
    gain *= 1.0f - std::abs(position - 0.5f) * 0.585786f;
    return {gain - gain * position, gain * position};
}

}  // namespace Zel::H3M::VoiceLaws
