#pragma once

#include <array>
#include <cstdint>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/core/Codes.h"

namespace Zel::H3M {

// The five main speakers on a ring around the listener, clockwise from the left one.
namespace Speaker {
enum : int32_t { left, centre, right, rightSurround, leftSurround, count };
}

// How loud a sound is on each of them.
using SpeakerGains = std::array<float, Speaker::count>;

// Crossfades between neighbours, which are at 0 and 1, at equal power.
constexpr float panWindow(float distance) {
    const float square = distance * distance;
    return square < 1.0f ? square * (0.225f * square - 1.225f) + 1.0f : 0.0f;
}

// Adds a sound that stands that far clockwise of a speaker; 1 is all the way round.
inline void placeOnSpeakerRing(SpeakerGains& gains, int32_t speaker, float angle, float gain) {
    const float position = float(Speaker::count) * float(wrap(angle));
    const auto steps = int32_t(position);
    const float distance = position - float(steps);
    gains[(speaker + steps) % Speaker::count] += gain * panWindow(distance);
    gains[(speaker + steps + 1) % Speaker::count] += gain * panWindow(distance - 1.0f);
}

}  // namespace Zel::H3M
