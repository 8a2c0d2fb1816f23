#pragma once

#include "engine/effects/modulation/LatticeShape.h"

namespace Zel::H3M {

// What a mouth does to a sound, on a round trip through the vowels of TalkBox from "OO" to "OH".
inline constexpr int mouthShapeCount = 42;
extern const LatticeShape mouthShapes[mouthShapeCount];

}  // namespace Zel::H3M
