#pragma once

#include "fixed_block_fx/common/Block.h"

namespace Zel::FixedBlock {

// Turns the steps of an LFO, one a block, into smooth offsets of a delay time, in samples.
class DelayOffsets {
public:
    StereoBlock next(Frame target) {
        constexpr float pole = 0.995f;
        const Frame inflow = target * (1.0f - pole);
        StereoBlock offsets;
        for (Frame& frame : offsets) frame = offset = offset * pole + inflow;
        return offsets;
    }

private:
    Frame offset = {};
};

}  // namespace Zel::FixedBlock
