/*
 * Pole and zero pairs become biquads, which then filter blocks one after another in series. A
 * design runs from the analog prototype through the digital layout to the stages, and the gain is
 * set last, because it is measured on the finished stages. The filter memories are separate from
 * the coefficients and are passed in for each channel.
 */
#include "fixed_block_fx/cascade/CascadeFilter.h"

#include <numbers>
#include <span>
#include <utility>

namespace Zel::FixedBlock {

namespace {

using Complex = std::complex<double>;

// The coefficients of 1/z and 1/z^2 in the polynomial with these roots, which are both real or conjugates.
std::pair<double, double> polynomialOf(Complex root, Complex secondRoot) {
    // Multiplying (1 - r/z)(1 - s/z) gives -(r + s) and rs. Roots 0.5 and 0.25 give -0.75 and
    // 0.125; the conjugates 0.5 ± 0.5i give -1 and 0.5.
    if (root.imag() == 0.0) return {-(root.real() + secondRoot.real()), root.real() * secondRoot.real()};
    return {-2.0 * root.real(), root.imag() * root.imag() + root.real() * root.real()};
}

template <size_t capacity>
void runStages(std::span<const CascadeStage> stages, BiquadMemory<capacity>& memory, MonoBlock& block) {
    BiquadMemory<capacity> local = memory;  // so that it can stay in registers
    for (float& sample : block) {
        // The sign flips on every sample, so the offset lies at half the sample rate and adds no
        // constant level.
        local.offset = -local.offset;
        double x = sample;
        for (size_t i = 0; i < capacity && i < stages.size(); ++i) {
            const CascadeStage& stage = stages[i];
            auto& [w1, w2] = local.stages[i];
            // The output needs both old delays, so they are shifted only after x has been
            // computed.
            double w = (x - w1 * stage.a1) - w2 * stage.a2;
            if (i == 0) w += local.offset;
            x = (w1 * stage.b1 + w * stage.b0) + w2 * stage.b2;
            w2 = w1;
            w1 = w;
        }
        sample = float(x);
    }
    memory = local;
}

}  // namespace

CascadeStage stageFromPair(const PoleZeroPair& pair) {
    // This numerator is right for a zero at -1, the only single one that a low-pass has.
    if (pair.secondPole == 0.0 && pair.secondZero == 0.0)
        return {.a1 = -pair.pole.real(), .b1 = 1.0, .b0 = -pair.zero.real()};
    const auto [a1, a2] = polynomialOf(pair.pole, pair.secondPole);
    const auto [b1, b2] = polynomialOf(pair.zero, pair.secondZero);
    return {.a1 = a1, .a2 = a2, .b1 = b1, .b2 = b2, .b0 = 1.0};
}

void CascadeFilter::designChebyshevLowpass(int32_t order, double stopBandDb, double cutoff) {
    prototype.designChebyshevII(order, stopBandDb);
    transformToLowpass(cutoff, layout, prototype);
    setLayout(layout);
}

void CascadeFilter::setLayout(const PoleZeroLayout& digital) {
    // Rounding up gives a single last pole its own stage: seven poles make four stages.
    stageCount = (digital.numPoles + 1) / 2;
    for (int32_t i = 0; i < stageCount; ++i) stages[i] = stageFromPair(digital.pairs[i]);
    // The stages are in series, so scaling one numerator scales the whole cascade. If the gain
    // measures 4 where 1 is wanted, the first stage is multiplied by 0.25.
    const double scale =
        digital.normalGain / std::abs(response(digital.normalFreq / (2.0 * std::numbers::pi)));
    stages[0].b0 *= scale;
    stages[0].b1 *= scale;
    stages[0].b2 *= scale;
}

Complex CascadeFilter::response(double cyclesPerSample) const {
    const double radians = 2.0 * std::numbers::pi * cyclesPerSample;
    // A delay of one sample is a turn by -radians on the unit circle, and two samples turn twice
    // as far.
    const Complex oneSample = std::polar(1.0, -radians), twoSamples = std::polar(1.0, -2.0 * radians);
    Complex numerator = 1.0, denominator = 1.0;
    for (const CascadeStage& stage : std::span(stages).first(stageCount)) {
        numerator *= stage.b0 + stage.b1 * oneSample + stage.b2 * twoSamples;
        denominator *= 1.0 + stage.a1 * oneSample + stage.a2 * twoSamples;
    }
    return numerator / denominator;
}

void runBiquadBlock(const CascadeStage& stage, BiquadMemory<1>& memory, MonoBlock& block) {
    runStages(std::span(&stage, 1), memory, block);
}

void runCascadeBlock(const CascadeFilter& cascade, CascadeFilter::CascadeChannelState& memory,
                     MonoBlock& block) {
    runStages(std::span(cascade.stages).first(cascade.stageCount), memory, block);
}

}  // namespace Zel::FixedBlock
