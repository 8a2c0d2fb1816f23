#pragma once

#include <array>

#include "fixed_block_fx/common/Block.h"

namespace Zel::FixedBlock {

// First-order all-passes in series, each (1/z - c) / (1 - c/z).
template <size_t stages>
class AllpassChain {
public:
    // A coefficient is a float for both channels, or a Frame with one for each.
    template <class Coefficient>
    StereoBlock process(StereoBlock block, const std::array<Coefficient, stages>& coefficients) {
        std::array<Frame, stages> state = memories;
        for (Frame& frame : block) {
            for (size_t i = 0; i < stages; ++i) {
                const Frame output = state[i] - coefficients[i] * frame;
                state[i] = frame + coefficients[i] * output;
                frame = output;
            }
        }
        memories = state;
        return block;
    }

private:
    std::array<Frame, stages> memories = {};
};

}  // namespace Zel::FixedBlock
