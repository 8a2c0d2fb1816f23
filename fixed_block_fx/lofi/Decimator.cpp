#include "fixed_block_fx/common/RateReducer.h"
#include "fixed_block_fx/frame/Describe.h"

namespace Zel::FixedBlock {

namespace {

template <int32_t defaultWet, int32_t defaultDecimation, int32_t defaultBits>
constexpr EffectParameter decimatorParameters[] = {
    {"DryWet", UnitWetShare, 0, 1, defaultWet, 0, 100, 1.0f},
    {"Decim", UnitPercent, 0, 2, defaultDecimation, 0, 100, 1.0f},
    {"BitReduc", UnitPercent, 0, 2, defaultBits, 4, 32, 1.0f},
};

// "Decimator" and "SP1200 ring": holds samples for up to 625 frames, and cuts their word length. Nothing is
// smoothed.
struct DecimatorState : Effect {
    enum Parameter { DryWet, Decimation, Bits };

    void updateParam(int32_t index) {
        float& target = paramTarget[index];
        if (index == Decimation) target = holdStep(target * 0.8f);
        if (index == Bits) target *= 100.0f;  // rounding makes 5, 10, 15, 20, 23, 27 and 30 one bit less
    }

    void reset() { hold = {}; }

    void process(StereoBlock& block) {
        StereoBlock wet = block;
        hold.process(wet, paramTarget[Decimation]);
        reduceBits(wet, int(paramTarget[Bits]));
        mixDryWet(block, wet, paramTarget[DryWet]);
    }

    HoldStage hold;
};

}  // namespace

constexpr EffectDescriptor decimator = describe<DecimatorState, decimatorParameters<100, 0, 32>>("Decimator");
constexpr EffectDescriptor sp1200Ring =
    describe<DecimatorState, decimatorParameters<92, 6, 8>>("SP1200 ring");

}  // namespace Zel::FixedBlock
