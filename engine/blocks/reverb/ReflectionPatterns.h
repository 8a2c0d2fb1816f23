#pragma once

#include <cstdint>

namespace Zel::H3M {

// The first echoes of a room at one ear.
struct ReflectionPattern {
    static constexpr int taps = 8;
    float seconds[taps] = {};
    float gains[taps] = {};
};

// Types 1 to 15 are rooms, from small to large; any other has no reflections.
constexpr bool isReflectionType(int32_t type) {
    return type >= 1 && type <= 15;
}

ReflectionPattern stereoReflections(int32_t type, int32_t channel);  // left, right
ReflectionPattern surroundReflections(int32_t type,
                                      int32_t channel);  // left, right, centre, left and right behind

}  // namespace Zel::H3M
