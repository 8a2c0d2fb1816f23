#pragma once

#include <cmath>

namespace Zel::FixedBlock {

// Filters are tuned by a position on a logarithmic scale, from 0.02 Hz at 0 to 22050 Hz at 1.
inline float positionOfHz(float hz) {
    return std::log(50.0f * hz) / std::log(1102500.0f);
}

inline double hzAtPosition(double position) {
    return 0.02 * std::pow(1102500.0, position);
}

}  // namespace Zel::FixedBlock
