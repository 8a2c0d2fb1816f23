#pragma once

#include <algorithm>

namespace Zel::H3M {

// Coefficient of a one-pole filter or smoother: close to 1 - exp(-2 pi cyclesPerSample).
// Above Nyquist the filter would be unstable, so the frequency is clamped there.
constexpr float onePoleCoefficient(float cyclesPerSample) {
    cyclesPerSample = std::min(cyclesPerSample, 0.5f);
    return ((cyclesPerSample * cyclesPerSample - cyclesPerSample) * 17.7f + 6.2831855f) * cyclesPerSample;
}

}  // namespace Zel::H3M
