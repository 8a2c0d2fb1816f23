#pragma once

#include <array>
#include <complex>
#include <cstdint>

namespace Zel::FixedBlock {

// Two poles and two zeros, usually conjugates. A single real pole has 0 as its second pole and second zero.
struct PoleZeroPair {
    std::complex<double> pole, secondPole, zero, secondZero;
};

// A filter design, in the s-plane or in the z-plane.
struct PoleZeroLayout {
    static constexpr int32_t maxPoles = 8;

    void clear() { numPoles = 0; }
    void addConjugates(std::complex<double> pole, std::complex<double> zero);
    void addSingle(std::complex<double> pole, std::complex<double> zero);  // only as the last one

    int32_t numPoles = 0;
    std::array<PoleZeroPair, maxPoles / 2> pairs = {};
    double normalFreq = 0.0;  // in radians per sample: where the gain is normalised
    double normalGain = 1.0;
};

// An analog low-pass whose stop band begins at 1 radian per second.
struct AnalogPrototype : PoleZeroLayout {
    // The order runs from 1 to maxPoles, and the attenuation is above 0. Repeating a design costs nothing.
    void designChebyshevII(int32_t order, double stopBandDb);

    int32_t cachedOrder = -1;
    double cachedStopBandDb = 0.0;
};

// The bilinear transform. The stop band then begins at the cutoff, in cycles per sample and below 0.5.
void transformToLowpass(double cutoff, PoleZeroLayout& layout, const AnalogPrototype& prototype);

}  // namespace Zel::FixedBlock
