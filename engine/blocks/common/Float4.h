#pragma once

namespace Zel::H3M {

// Four lanes that run the same code side by side: one each for a voice, an oscillator or a channel. Lanes are read and
// written as lanes[i].
using Float4 = float __attribute__((vector_size(16)));

constexpr Float4 broadcast(float x) { return Float4{x, x, x, x}; }

}  // namespace Zel::H3M
