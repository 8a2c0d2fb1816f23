/*
 * A low-pass is designed as poles and zeros in the s-plane and then moved to the z-plane.
 * Conjugate pairs are stored first and a single real pole last, an order that the transform keeps.
 */
#include "fixed_block_fx/cascade/PoleZeroLayout.h"

#include <cmath>
#include <limits>
#include <numbers>

namespace Zel::FixedBlock {

namespace {

using Complex = std::complex<double>;
// Marks a zero at infinity, which toDigital recognises by an exact comparison.
constexpr Complex infinity(std::numeric_limits<double>::infinity(), 0.0);

}  // namespace

void PoleZeroLayout::addConjugates(Complex pole, Complex zero) {
    // The index is right only while numPoles is even, which is why a single pole must come last.
    pairs[numPoles / 2] = {pole, std::conj(pole), zero, std::conj(zero)};
    numPoles += 2;
}

void PoleZeroLayout::addSingle(Complex pole, Complex zero) {
    pairs[numPoles / 2] = {pole, 0.0, zero, 0.0};
    numPoles += 1;
}

void AnalogPrototype::designChebyshevII(int32_t order, double stopBandDb) {
    if (order == cachedOrder && stopBandDb == cachedStopBandDb) return;
    cachedOrder = order;
    cachedStopBandDb = stopBandDb;
    clear();

    // The exponential is 10^(dB / 10). For 20 dB it is 100, so epsilon is 1 / sqrt(99), about
    // 0.1005.
    const double epsilon = std::sqrt(1.0 / (std::exp(stopBandDb * 0.1 * std::numbers::ln10) - 1.0));
    const double mu = std::asinh(1.0 / epsilon) / order;
    const double step = std::numbers::pi / (2 * order);
    // Each odd k gives one conjugate pair. Order 5 takes k = 1 and 3, and the real pole below
    // makes the fifth.
    for (int32_t k = 1; k < order; k += 2) {
        const double angle = (k - order) * step;
        const Complex onEllipse(-std::sinh(mu) * std::cos(angle), std::cosh(mu) * std::sin(angle));
        addConjugates(onEllipse / std::norm(onEllipse), Complex(0.0, 1.0 / std::cos(k * step)));
    }
    if (order % 2 == 1) addSingle(-1.0 / std::sinh(mu), infinity);
}

void transformToLowpass(double cutoff, PoleZeroLayout& layout, const AnalogPrototype& prototype) {
    // The tangent makes 1 radian per second land exactly on the cutoff. At a cutoff of 0.25 warp
    // is 1, and s = i becomes (1 + i) / (1 - i) = i, a quarter of the circle.
    const double warp = std::tan(std::numbers::pi * cutoff);
    const auto toDigital = [warp](Complex s) {
        return s == infinity ? Complex(-1.0) : (1.0 + warp * s) / (1.0 - warp * s);
    };
    layout.clear();
    for (int32_t poles = 0; poles < prototype.numPoles; poles += 2) {
        const PoleZeroPair& pair = prototype.pairs[poles / 2];
        if (poles + 1 == prototype.numPoles)
            layout.addSingle(toDigital(pair.pole), toDigital(pair.zero));
        else
            layout.addConjugates(toDigital(pair.pole), toDigital(pair.zero));
    }
    layout.normalFreq = prototype.normalFreq;
    layout.normalGain = prototype.normalGain;
}

}  // namespace Zel::FixedBlock
