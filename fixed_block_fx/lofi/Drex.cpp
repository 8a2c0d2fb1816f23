/*
 * Runs audio through two lo-fi chains without parameters. Samples are requantised first and
 * filtered afterwards, so the low-passes also act on the rounding error. Both states split the
 * block into one work buffer per channel inside their CascadeFilter, filter there, and join the
 * buffers at the end. The filter designs are computed once at start-up, and each state copies its
 * cascade from them.
 */
#include <cmath>
#include <numbers>

#include "fixed_block_fx/cascade/CascadeFilter.h"
#include "fixed_block_fx/frame/Describe.h"
#include "fixed_block_fx/lofi/Requantise.h"

namespace Zel::FixedBlock {

// The converter paths of two samplers. A reset leaves their filters ringing.
namespace {

// The caller must have put the input into workBuffers; what block held is overwritten.
void runCascade(CascadeFilter& cascade, StereoBlock& block) {
    for (int channel = 0; channel < 2; ++channel)
        runCascadeBlock(cascade, cascade.channels[channel], cascade.workBuffers[channel]);
    block = joinBlock(cascade.workBuffers);
}

// +3 dB at 98 Hz, 1.4142 octaves wide.
[[gnu::init_priority(101)]] const CascadeStage peakCoef = [] {
    // The gain at the centre is amplitude squared, so 3 dB takes 10^(3/40). The factor 0.49012 is
    // half of 1.4142 octaves times ln 2.
    const double amplitude = std::pow(10.0, 0.075), radians = 615.7521601035994 / sampleRate;
    const double sine = std::sin(radians), cosine = std::cos(radians);
    const double alpha = sine * std::sinh(radians * 0.4901243713739373 / sine);
    const double a0 = alpha / amplitude + 1.0;
    return CascadeStage{.a1 = -2.0 * cosine / a0,
                        .a2 = (1.0 - alpha / amplitude) / a0,
                        .b1 = -2.0 * cosine / a0,
                        .b2 = (1.0 - alpha * amplitude) / a0,
                        .b0 = (1.0 + alpha * amplitude) / a0};
}();

// At 17 kHz, with a Q of 1.414.
[[gnu::init_priority(101)]] const CascadeStage lowpassCoef = [] {
    const double radians = 17000.0 * 2.0 * std::numbers::pi / sampleRate, cosine = std::cos(radians);
    const double alpha = std::sin(radians) / (2.0 * std::numbers::sqrt2);
    // b0 + b1 + b2 equals 1 + a1 + a2, which makes the gain at 0 Hz 1.
    const double a0 = 1.0 + alpha, b1 = (1.0 - cosine) / a0;
    return CascadeStage{
        .a1 = -2.0 * cosine / a0, .a2 = (1.0 - alpha) / a0, .b1 = b1, .b2 = b1 / 2, .b0 = b1 / 2};
}();

CascadeFilter chebyshevLowpass(int32_t order, double stopBandDb, double hz) {
    CascadeFilter cascade;
    cascade.designChebyshevLowpass(order, stopBandDb, hz / sampleRate);
    return cascade;
}

// Priority 101 runs before initialisers that name no priority, so a state made by one of those
// already copies a finished design.
[[gnu::init_priority(101)]] const CascadeFilter drex60Lowpass = chebyshevLowpass(6, 20.0, 20000.0);
[[gnu::init_priority(101)]] const CascadeFilter drex3000Lowpass = chebyshevLowpass(8, 60.0, 20700.0);

// From 14 bits for quiet samples down to 12 for loud ones, with a little more bass and a rounded top.
struct Drex60State : Effect {
    void reset() {}

    void process(StereoBlock& block) {
        for (float& sample : samplesOf(block)) {
            const float magnitude = std::abs(sample);
            // For example, a magnitude of 0.1 keeps 14 bits, 0.3 gets 13 and 0.6 gets 12.
            sample = requantise(sample, 14 - (magnitude >= 0.25000763f) - (magnitude >= 0.50001526f));
        }
        cascade.workBuffers = splitBlock(block);
        for (int channel = 0; channel < 2; ++channel) {
            runBiquadBlock(peakCoef, peakState[channel], cascade.workBuffers[channel]);
            runBiquadBlock(lowpassCoef, lowpassState[channel], cascade.workBuffers[channel]);
        }
        runCascade(cascade, block);
    }

    BiquadMemory<1> peakState[2], lowpassState[2];
    // A copy for each state, because the cascade also carries the channels' memory and the work
    // buffers. Running init again restores it from the design.
    CascadeFilter cascade = drex60Lowpass;
};

// Plain 16 bits and a steep low-pass.
struct Drex3000State : Effect {
    void reset() {}

    void process(StereoBlock& block) {
        for (float& sample : samplesOf(block)) sample = requantise(sample, 16);
        cascade.workBuffers = splitBlock(block);
        runCascade(cascade, block);
    }

    CascadeFilter cascade = drex3000Lowpass;
};

}  // namespace

// Without a table, describe falls back on noParameters, so setParam stores nothing and returns 0.
constexpr EffectDescriptor drex60 = describe<Drex60State>("DREX60");
constexpr EffectDescriptor drex3000 = describe<Drex3000State>("DREX3000");

}  // namespace Zel::FixedBlock
