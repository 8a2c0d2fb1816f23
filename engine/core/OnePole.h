#pragma once

#include <algorithm>

namespace Zel::H3M {

// Coefficient of a one-pole filter or smoother: close to 1 - exp(-2 pi f), f being frequency / sample rate.
// Above half the sample rate the filter would run away, so f stops there.
constexpr float onePoleCoefficient(float f) {
    f = std::min(f, 0.5f);
    return ((f * f - f) * 17.7f + 6.2831855f) * f;
}

}  // namespace Zel::H3M
