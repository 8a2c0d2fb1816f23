#pragma once

#include "engine/blocks/maths/Float4.h"

namespace Zel::H3M {

// What four samples in a row add to a place between the second and the third, which is f from 0 to 1, by
// cubic interpolation. Delays that move would crackle without any, and a linear one would dull a tail.
inline Float4 cubicShares(float f) {
    const float g = 1.0f - f, inner = 0.5f * (1.0f + f) * (1.0f + g), outer = f * g / -6.0f;
    return Float4{outer * (1.0f + g), inner * g, inner * f, outer * (1.0f + f)};
}

}  // namespace Zel::H3M
