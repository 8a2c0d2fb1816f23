/*
 * Constant tables for moving a note into a scale: the index is its distance above the root in
 * semitones, from 0 to 11, and the entry is added to the note.
 */
#pragma once

#include <array>
#include <cstdint>

// Musical scales, each as the semitones that take the twelve notes from the root up to a note of the scale.
namespace Zel::H3M::Scales {

using Corrections = std::array<int8_t, 12>;

// Index 3 holds 1, so a minor third becomes a major third, 4.
inline constexpr Corrections major{0, 1, 0, 1, 0, 0, 1, 0, 1, 0, 1, 0};
inline constexpr Corrections minor{0, 1, 0, 0, -1, 0, 1, 0, 0, -1, 0, -1};
inline constexpr Corrections harmonicMinor{0, 1, 0, 0, -1, 0, 1, 0, 0, -1, 1, 0};
inline constexpr Corrections melodicMinor{0, 1, 0, 0, -1, 0, 1, 0, 1, 0, 1, 0};
inline constexpr Corrections dorian{0, 1, 0, 0, -1, 0, 1, 0, 1, 0, 0, -1};
inline constexpr Corrections phrygian{0, 0, -1, 0, -1, 0, 1, 0, 0, -1, 0, -1};
inline constexpr Corrections lydian{0, 1, 0, 1, 0, 1, 0, 0, 1, 0, 1, 0};
inline constexpr Corrections mixolydian{0, 1, 0, 1, 0, 0, 1, 0, 1, 0, 0, -1};
inline constexpr Corrections locrian{0, 0, -1, 0, -1, 0, 0, -1, 0, -1, 0, -1};
inline constexpr Corrections chromatic{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
inline constexpr Corrections pentatonic{0, -1, 1, 0, -1, 0, 1, 0, -1, -2, 0, -1};
// Indexes 10 and 11 go up to the next root, at 12.
inline constexpr Corrections majorTriad{0, -1, -2, 1, 0, -1, 1, 0, -1, -2, 2, 1};
inline constexpr Corrections minorTriad{0, -1, 1, 0, -1, 2, 1, 0, -1, -2, 2, 1};
// Up to index 6 the notes fall to the root, and from 7 on they rise to the one above.
inline constexpr Corrections rootOnly{0, -1, -2, -3, -4, -5, -6, 5, 4, 3, 2, 1};

}  // namespace Zel::H3M::Scales
