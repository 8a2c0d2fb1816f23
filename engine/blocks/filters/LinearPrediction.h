#pragma once

#include <cstdint>

namespace Zel::H3M {

// Measures the resonances of a block of sound: the reflection coefficients for a LatticeFilter of the given
// order (up to 127). Both return the level of the residual, 0 for silence, where the remaining coefficients
// stay as they were. Audio thread.
float lpcFromSignal(float* reflections, int32_t order, const float* samples, int32_t count);
float levinsonDurbin(float* reflections, int32_t order, const float* autocorrelation);  // of order + 1 lags

}  // namespace Zel::H3M
