#pragma once

#include <algorithm>
#include <cmath>

namespace Zel::H3M {

// Pole of a first-order filter (bilinear transform).
template <class Real>
Real firstOrderPole(Real shareOfNyquist, Real lowest = Real(0.0004)) {
    const Real w = std::clamp(shareOfNyquist, lowest, Real(0.999)) * Real(1.5707963267948966);
    const Real cosine = std::cos(w), sine = std::sin(w);
    return (cosine - sine) / (cosine + sine);
}

// First-order low-pass: its complement x - y is the high band. Sample: Real, or a SIMD vector of channels.
template <class Real = float, class Sample = Real>
class FirstOrderLowPass {
public:
    void setFrequency(Real shareOfNyquist, Real lowest = Real(0.0004)) {
        pole = firstOrderPole(shareOfNyquist, lowest);
        gain = (Real(1) - pole) * Real(0.5);
    }
    Sample process(Sample x) {
        y = gain * (x + previous) + pole * y;
        previous = x;
        return y;
    }
    void clear() { previous = y = Sample{}; }
    void flush() {  // once a block: flushes a tiny state to zero before it becomes denormal
        const Sample magnitude = y < Real(0) ? -y : y;
        y = magnitude < Real(1e-15) ? Sample{} : y;
    }

private:
    Real pole = 0, gain = Real(0.5);
    Sample previous{}, y{};
};

template <class Real = float, class Sample = Real>
class FirstOrderHighPass {
public:
    void setFrequency(Real shareOfNyquist, Real lowest = Real(0.0004)) {
        pole = firstOrderPole(shareOfNyquist, lowest);
        gain = (Real(1) + pole) * Real(0.5);
    }
    Sample process(Sample x) {
        y = gain * (x - previous) + pole * y;
        previous = x;
        return y;
    }
    void clear() { previous = y = Sample{}; }
    void flush() {  // once a block: flushes a tiny state to zero before it becomes denormal
        const Sample magnitude = y < Real(0) ? -y : y;
        y = magnitude < Real(1e-15) ? Sample{} : y;
    }

private:
    Real pole = 0, gain = Real(0.5);
    Sample previous{}, y{};
};

}  // namespace Zel::H3M
