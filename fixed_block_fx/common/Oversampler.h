#pragma once

#include <array>

#include "fixed_block_fx/common/Block.h"

namespace Zel::FixedBlock {

// One block at four times the sample rate, in time order.
using OversampledBlock = std::array<Frame, 4 * blockFrames>;

// A four-pole anti-aliasing low-pass at 16 kHz. It is not made of the filter kernels' stages: its decay
// follows another law.
class OversamplingLowpass {
public:
    void filterOversampledBlock(OversampledBlock& block);

private:
    Frame band1 = {}, low1 = {}, band2 = {}, low2 = {};
};

// Runs a waveshaper at four times the sample rate, so that it aliases less.
class Oversampler {
public:
    // The shaper gets the OversampledBlock, multiplied by the gain, and changes it in place.
    template <class Shaper>
    void process(StereoBlock& block, float gain, Shaper shape) {
        OversampledBlock oversampled = upsample(block, gain);
        shape(oversampled);
        downFilter.filterOversampledBlock(oversampled);
        for (int n = 0; n < blockFrames; ++n) block[n] = oversampled[4 * n];
    }

private:
    OversampledBlock upsample(const StereoBlock& block, float gain);

    Frame previous = {};
    OversamplingLowpass upFilter, downFilter;
};

}  // namespace Zel::FixedBlock
