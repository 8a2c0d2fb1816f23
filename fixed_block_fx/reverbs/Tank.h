#pragma once

#include <array>
#include <cstdint>

#include "fixed_block_fx/reverbs/CutFilters.h"
#include "fixed_block_fx/reverbs/LineBank.h"

namespace Zel::FixedBlock {

// The tail of a reverb: a ring of six branches, each two all-passes and a long delay. The left early signal
// feeds the even branches and the right one the odd. "Hi Cut" damps the second all-pass of each.
class Tank {
public:
    static constexpr size_t branches = 6;

    struct Design {
        std::array<int32_t, branches> firstAllpassDelays, secondAllpassDelays;  // 64 to 2048 samples
        std::array<int32_t, branches> ringDelays;                               // 64 to 8192 samples
        std::array<float, branches> ringFactors;  // times the decay: the gain from the branch before
        float rightTapWeight;                     // of branch 0, which only the right channel has
    };

    struct Settings {
        float earlyGain, diffusion, decay;
    };

    void reset();

    // Returns the wet signal: the early one, and taps of the branches.
    StereoBlock process(const SplitBlock& early, const Design& design, Settings settings, CutFilters cuts);

private:
    std::array<float, branches> dampingStates = {};
    LineBank<branches, 2048> firstAllpasses, secondAllpasses;
    LineBank<branches, 8192> tankDelayLines;
};

}  // namespace Zel::FixedBlock
