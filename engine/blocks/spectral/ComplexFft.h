#pragma once

#include <cstdint>

namespace Zel::H3M {

enum class FftDirection { Forward, Inverse };

constexpr int32_t largestFft = 4096;  // points

// An in-place FFT of complex points, real and imaginary parts interleaved. The number of points is a power of
// two up to largestFft. Neither direction scales: one after the other multiplies by the number of points.
void complexFft(float* data, int32_t points, FftDirection direction);

}  // namespace Zel::H3M
