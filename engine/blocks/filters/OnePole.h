#pragma once

#include <algorithm>

namespace Zel::H3M {

// Coefficient of a one-pole filter or smoother: close to 1 - exp(-2 pi cyclesPerSample).
// Above half the sample rate the filter would run away, so the frequency stops there.
constexpr float onePoleCoefficient(float cyclesPerSample) {
    cyclesPerSample = std::min(cyclesPerSample, 0.5f);
    return ((cyclesPerSample * cyclesPerSample - cyclesPerSample) * 17.7f + 6.2831855f) * cyclesPerSample;
}

}  // namespace Zel::H3M
