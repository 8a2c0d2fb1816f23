#pragma once

#include "engine/blocks/maths/Float4.h"
#include "engine/core/Noise.h"

namespace Zel::H3M {

// The next four values of this thread's white noise, the first one in lane 0.
inline Float4 whiteNoise4() {  // -1 to below 1
    Float4 lanes{};
    for (int lane = 0; lane < 4; ++lane) lanes[lane] = whiteNoise();
    return lanes;
}
inline Float4 whiteNoiseUnipolar4() {  // 0 to below 1
    Float4 lanes{};
    for (int lane = 0; lane < 4; ++lane) lanes[lane] = whiteNoiseUnipolar();
    return lanes;
}

}  // namespace Zel::H3M
