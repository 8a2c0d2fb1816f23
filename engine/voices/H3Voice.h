#pragma once

#include <cstdint>

namespace Zel::H3M {

class H3VoiceUser;

// What H3Voice::state means to all. Instruments may use others between.
namespace VoiceState {
inline constexpr int32_t ended = 0;
inline constexpr int32_t releasing = 1;
inline constexpr int32_t sustained = 2;  // released, but held by the pedal
inline constexpr int32_t playing = 4;
}  // namespace VoiceState

// The common state of a sounding voice. Instruments derive their own voices from it. Each note gets a fresh
// object in a slot of the pool, which is never destroyed, only forgotten: voices own nothing.
struct H3Voice {
    // Level before the first render: other voices are stolen first.
    static constexpr float unheard = 999999.875f;

    // How much the voice matters; the lowest is stolen first. Loud notes that only the pedal holds matter
    // less than soft keys that are down, and released ones less than both.
    float rank() const { return float(state) + priority + level; }

    int32_t key = 0;
    int32_t state = VoiceState::playing;
    float level = unheard;  // how loud it is; only as fresh as the last render
    float priority = 0.0f;  // of its patch and its instrument
    float loudness = 1.0f;  // 0..1, how audible it is
    float lastLeft = 0.0f;  // the last samples it put out
    float lastRight = 0.0f;

    int32_t tag = 0;     // names its weight to the observer; 0 is not reported
    int32_t serial = 0;  // 0 to 63, in turn

    // Kept by the pool, the patch and the user.
    int32_t poolIndex = 0;
    int32_t muteGroup = 0;  // 0 none
    H3VoiceUser* user = nullptr;
    H3Voice* userNext = nullptr;
    H3Voice* patchNext = nullptr;
};

}  // namespace Zel::H3M
