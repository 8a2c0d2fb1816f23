#pragma once

#include <array>
#include <complex>
#include <cstdint>

#include "fixed_block_fx/cascade/PoleZeroLayout.h"
#include "fixed_block_fx/common/Block.h"

namespace Zel::FixedBlock {

// A biquad, (b0 + b1/z + b2/z^2) / (1 + a1/z + a2/z^2): its coefficients are already divided by a0.
struct CascadeStage {
    double a1 = 0.0, a2 = 0.0, b1 = 0.0, b2 = 0.0, b0 = 1.0;
};

CascadeStage stageFromPair(const PoleZeroPair& pair);

// What one channel remembers of some biquads in direct form II.
template <size_t stageCount>
struct BiquadMemory {
    struct Delays {
        double w1 = 0.0, w2 = 0.0;
    };

    double offset = 1e-8;  // enters the first biquad with alternating sign, and keeps denormals away
    std::array<Delays, stageCount> stages;
};

// A stereo low-pass of up to eight poles, run as biquads in series in double precision. No design step clears
// the channels, so a tail rings on through them.
struct CascadeFilter {
    static constexpr int32_t maxStages = PoleZeroLayout::maxPoles / 2;
    using CascadeChannelState = BiquadMemory<maxStages>;

    // The three design steps in a row. The stop band begins at the cutoff, in cycles per sample.
    void designChebyshevLowpass(int32_t order, double stopBandDb, double cutoff);

    // Makes the stages, and scales the first so that the cascade has the layout's normal gain.
    void setLayout(const PoleZeroLayout& digital);

    std::complex<double> response(double cyclesPerSample) const;

    int32_t stageCount = 0;
    std::array<CascadeStage, maxStages> stages;
    PoleZeroLayout layout;
    AnalogPrototype prototype;
    std::array<CascadeChannelState, 2> channels;
    SplitBlock workBuffers = {};  // for the owner's de-interleaved block
};

// Both filter one channel in place.
void runBiquadBlock(const CascadeStage& stage, BiquadMemory<1>& memory, MonoBlock& block);
void runCascadeBlock(const CascadeFilter& cascade, CascadeFilter::CascadeChannelState& memory,
                     MonoBlock& block);

}  // namespace Zel::FixedBlock
