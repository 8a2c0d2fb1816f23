#pragma once

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

// Turns what a musician asks of a room into the settings of a tank.
struct TankTuning {
    // Of a full-sized tank, in seconds: three times the delay from one decay gain to the next, and how long
    // it sounds without feedback.
    float loop, onset;
    float ownGain = 0.99f;  // of the tank at a decay of 1

    struct Room {
        float scale;  // of all delays, up to 1
        float decay;  // 0..1

        float tankSize() const { return (scale - 0.01f) / 0.99f; }  // as ReverbTail wants it
    };
    // A short reverb needs a small room, and a long one no tiny one. detour: seconds that a pass takes longer
    // than the room is large.
    Room fit(float seconds, float size, float detour = 0.0f) const {
        const float scale = std::clamp(0.1f + 0.9f * size, seconds / 130.0f, seconds / (loop + onset));
        const float decay =
            std::pow(10.0f, -(loop * scale + 3.0f * detour) / (seconds - onset * scale)) / ownGain;
        return {std::min(scale, 1.0f), std::min(decay, 1.0f)};
    }

    // Of the highs or lows, which last `ratio` times as long as the rest.
    static float bandDecay(float decay, float ratio) {
        const float wanted = std::pow(decay, 1.0f / ratio);
        if (wanted <= decay) return 0.5f * wanted / decay;
        return 0.5f + 0.5f * (wanted - decay) / (1.0f - decay);
    }
    // How much louder than the rest the band is after each pass.
    static float bandGain(float decay, float bandDecay) {
        if (bandDecay <= 0.5f) return 2.0f * bandDecay;
        return 1.0f + (2.0f * bandDecay - 1.0f) * (1.0f - decay) / std::max(decay, 0.01f);
    }
    // Keeps long tails from getting much louder than short ones.
    static float level(float decay) { return std::sqrt(std::sqrt(1.0001f - decay * decay)); }
};

// Measured with the densities that the reverbs use.
namespace TankTunings {
inline constexpr TankTuning stereo{0.73f, 0.13f};
inline constexpr TankTuning surround{0.69f, 0.0f};
inline constexpr TankTuning animated{0.63f, 0.17f};
inline constexpr TankTuning dj{0.675f, 0.05f};
inline constexpr TankTuning djTwoLines{0.6f, 0.0f};
}  // namespace TankTunings

}  // namespace Zel::H3M
