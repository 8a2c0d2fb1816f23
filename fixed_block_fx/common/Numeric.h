#pragma once

#include <cstdint>
#include <limits>

namespace Zel::FixedBlock {

// Like std::clamp, but NaN gives the lower bound.
template <class Number>
constexpr Number clampOrLowest(Number x, Number lowest, Number highest) {
    return x > lowest ? (x < highest ? x : highest) : lowest;
}

// Truncates towards zero. What lies beyond the range of int32_t saturates, and NaN gives 0.
constexpr int32_t saturateToInt(float x) {
    if (x >= 0x1p31f) return std::numeric_limits<int32_t>::max();
    if (x < -0x1p31f) return std::numeric_limits<int32_t>::min();
    return x == x ? int32_t(x) : 0;
}

// Rounds the tiny values of a fading tail to zero long before they become denormal.
template <class Element>
Element flushTiny(Element x) {
    return (x + 1e-18f) - 1e-18f;
}

// One step of a one-pole smoother. A pole of 0 jumps to the target; the nearer it is to 1, the slower it
// moves.
template <class Element, class Number>
constexpr Element smoothTowards(Element value, Element target, Number pole) {
    return (1 - pole) * target + pole * value;
}

// One step of a first-order high-pass, with a pole of onePoleHighTable. Its state is the low-passed input, so
// that a jump of the pole doesn't burst.
template <class Element>
constexpr Element firstOrderHighPass(Element x, Element& low, float pole) {
    const Element input = ((pole + 1.0f) * 0.5f) * x, output = input - low;
    low = smoothTowards(low, input, pole);
    return output;
}

}  // namespace Zel::FixedBlock
