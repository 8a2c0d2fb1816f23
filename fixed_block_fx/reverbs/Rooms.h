/*
 * Holds the tuning by which one reverb template becomes a large, a medium and a small room. A room
 * joins the laws for its knobs with the delays and gains of its diffusers and tank, and these
 * depend on each other: the top of the decay law is bearable only with the ring factors beside it.
 * The rooms are constants at namespace scope because the template takes them by reference.
 */
#pragma once

#include "fixed_block_fx/reverbs/Diffuser.h"
#include "fixed_block_fx/reverbs/Reverb.h"
#include "fixed_block_fx/reverbs/Tank.h"

namespace Zel::FixedBlock {

// All that makes a reverb large, medium or small.
struct Room {
    Reverb::Laws laws;
    Diffuser::Design diffusers[2];  // left, right
    Tank::Design tank;
};

inline constexpr auto largeParameters = reverbParameters({.decay = 75, .loCut = 10, .hiCut = 10});
inline constexpr auto smallerParameters = reverbParameters({.decay = 50, .loCut = 15, .hiCut = 10});

// Decay reaches 1.55, so branch 0 takes its input at 1.55 * 0.8 = 1.24. What counts is the product
// around the ring, about 0.30 before damping, so the tail still dies out.
inline constexpr Room largeRoom = {
    .laws = {{{8063.0f, 128.0f}, {0.85f, 0.15f}, {0.52f, 0.2f}, {0.3f, 0.4f}, {1.1f, 0.45f}}},
    .diffusers = {{{124, 159, 263, 355}}, {{121, 179, 270, 353}}},
    .tank = {.firstAllpassDelays = {568, 757, 1050, 714, 657, 1387},
             .secondAllpassDelays = {737, 988, 1336, 861, 1009, 1316},
             .ringDelays = {2984, 4028, 3471, 4551, 3925, 5724},
             .ringFactors = {0.8f, 0.5454772f, 0.66892695f, 0.4502402f, 0.5663406f, 0.29278156f},
             .rightTapWeight = 0.32f},
};

inline constexpr Room mediumRoom = {
    .laws = {{{1919.0f, 128.0f}, {0.85f, 0.15f}, {0.25f, 0.55f}, {0.25f, 0.25f}, {0.5f, 0.2f}}},
    .diffusers = {{{88, 94, 120, 147}, Diffuser::CutPlace::InFirstAllpass},
                  {{75, 92, 131, 151}, Diffuser::CutPlace::InFirstAllpass}},
    .tank = {.firstAllpassDelays = {1095, 1151, 1295, 1371, 1459, 1479},
             .secondAllpassDelays = {1175, 1265, 1311, 1361, 1487, 1493},
             .ringDelays = {2432, 2513, 2801, 3134, 3323, 3008},
             .ringFactors = {1.0f, 1.0f, 1.0f, 1.0f, 1.0f, 1.0f},
             .rightTapWeight = 0.42f},
};

// Decay runs from 1.0 to 1.6, and the factors bring the full round to between about 0.02 and 0.41.
inline constexpr Room smallRoom = {
    .laws = {{{3967.0f, 128.0f}, {0.85f, 0.15f}, {0.45f, 0.35f}, {0.25f, 0.32f}, {0.6f, 1.0f}}},
    .diffusers = {{{68, 92, 120, 107}, Diffuser::CutPlace::InFirstAllpass},
                  {{75, 101, 123, 120}, Diffuser::CutPlace::InFirstAllpass}},
    .tank = {.firstAllpassDelays = {349, 377, 449, 487, 531, 541},
             .secondAllpassDelays = {389, 434, 457, 482, 545, 548},
             .ringDelays = {847, 897, 879, 916, 902, 937},
             .ringFactors = {0.8f, 0.53682685f, 0.61973536f, 0.4613144f, 0.5158324f, 0.3901482f},
             .rightTapWeight = 0.32f},
};

}  // namespace Zel::FixedBlock
