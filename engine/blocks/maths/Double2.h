#pragma once

namespace Zel::H3M {

// A SIMD vector of two doubles, one for each channel. They are read as lanes[i].
using Double2 = double __attribute__((vector_size(16)));

}  // namespace Zel::H3M
