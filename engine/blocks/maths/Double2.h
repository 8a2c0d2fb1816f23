#pragma once

namespace Zel::H3M {

// Two channels that run the same code side by side, in double precision. They are read as lanes[i].
using Double2 = double __attribute__((vector_size(16)));

}  // namespace Zel::H3M
