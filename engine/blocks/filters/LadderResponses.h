#pragma once

#include <array>
#include <cstdint>

namespace Zel::H3M {

// The mix of a four-stage ladder's input and stage outputs that makes a response.
using LadderResponse = std::array<float, 5>;

// Low-passes (LP), band-passes, high-passes, band-rejects, notches of an allpass with its input (AP), and
// pairs of them. The number is the order.
// clang-format off
inline constexpr std::array<LadderResponse, 23> ladderResponses{{
    {0, 0, 0, 0, 1},  // LP4
    {0, 0, 0, 1, 0},  // LP3
    {0, 0, 1, 0, 0},  // LP2
    {0, 1, 0, 0, 0},  // LP1
    {0, 1, -1, 0, 0},  // BP2
    {0, 0, 2, -4, 2},  // BP4
    {0, 1, -2, 1, 0},  // HP2_LP1
    {0, 1, -3, 3, -1},  // HP3_LP1
    {1, -4, 6, -4, 1},  // HP4
    {1, -3, 3, -1, 0},  // HP3
    {1, -2, 1, 0, 0},  // HP2
    {1, -1, 0, 0, 0},  // HP1
    {1, -2, 2, 0, 0},  // BR2
    {1, -3, 5, -4, 2},  // BR4
    {0, 1, -2, 2, 0},  // BR2_LP1
    {0, 0, 1, -2, 2},  // BR2_LP2
    {1, -3, 4, -2, 0},  // HP1_BR2
    {0, 2, -6, 8, -4},  // BP2_BR2
    {0, 0, 1.5f, -1.5f, 0},  // HP1_LP2
    {0, 0, 0, 2, -2},  // HP1_LP3
    {1, -3, 6, -4, 0},  // AP3
    {0, 1, -3, 6, -4},  // AP3_LP1
    {1, -4, 9, -10, 4},  // HP1_AP3
}};
// clang-format on

constexpr LadderResponse getLadderResponse(int32_t type) {  // silence for an unknown type
    return type >= 0 && type < int32_t(ladderResponses.size()) ? ladderResponses[type] : LadderResponse{};
}

}  // namespace Zel::H3M
