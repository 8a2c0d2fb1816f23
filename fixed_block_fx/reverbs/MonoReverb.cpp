#include <algorithm>
#include <cmath>

#include "fixed_block_fx/common/Detectors.h"
#include "fixed_block_fx/common/OnePoleCoefficients.h"
#include "fixed_block_fx/frame/Describe.h"
#include "fixed_block_fx/reverbs/Rooms.h"

namespace Zel::FixedBlock {

namespace {

constexpr int32_t thresholdIndex = largeParameters.size();

constexpr auto withThreshold(const char* name) {
    std::array<EffectParameter, thresholdIndex + 1> table = {};
    std::ranges::copy(largeParameters, table.begin());
    table[thresholdIndex] = {name, UnitPercent, 0, 9, 0, 0, 100, 1.0f};
    return table;
}
constexpr auto inGateParameters = withThreshold("InGate");
constexpr auto outGateParameters = withThreshold("OutGate");

// Its gain is (envelope - threshold)^8, at most 1. The threshold runs from -3 to 0, so the settings up to 66
// leave it open.
struct Gate {
    float gainFor(float level, float threshold) {
        gateEnvelope =
            followLevel(gateEnvelope, level, onePoleCoefficients.gateAttack, onePoleCoefficients.gateRelease);
        const float excess = gateEnvelope - threshold;
        if (excess >= 1.0f) return 1.0f;
        return excess > 0.0f ? float(std::pow(10.0, double(8.0f * std::log10(excess)))) : 0.0f;
    }

    float gateEnvelope = 1.0f;
};

enum class GatePlace { None, Input, Output };

// The large room, fed with the mean of both channels. A gate at its input keeps quiet sounds out of the tank,
// and one at its output cuts the tail short.
template <GatePlace gatePlace>
struct MonoReverb : Reverb {
    // The others smooth only "DryWet".
    static constexpr bool smoothsRoom = gatePlace == GatePlace::Output;

    void updateParam(int32_t index) {
        applyLaws(index, largeRoom.laws);
        if (index == thresholdIndex) paramTarget[index] = paramTarget[index] * 3.0f - 3.0f;
    }

    void reset() {
        gate = {};
        preDelayLine.clear();
        diffuser.reset();
        tank.reset();
    }

    void process(StereoBlock& block) {
        const Values& room = smoothsRoom ? paramCurrent : paramTarget;
        const CutFilters cuts(room[LoCut], room[HiCut]);  // where they are smoothed, they lag by a block
        if constexpr (smoothsRoom)
            for (int32_t index = Early; index <= HiCut; ++index) smooth(index);
        const float threshold = paramTarget[thresholdIndex];

        MonoBlock early = preDelayLine.delay({meanOf(block)}, 2 * halfPreDelay())[0];
        if constexpr (gatePlace == GatePlace::Input)
            for (float& sample : early) sample *= gate.gainFor(std::abs(sample), threshold);
        early = diffuser.process(early, largeRoom.diffusers[0], room[Density], cuts);
        StereoBlock wet =
            tank.process({early, early}, largeRoom.tank, {room[Early], room[Diffusion], room[Decay]}, cuts);
        if constexpr (gatePlace == GatePlace::Output)
            for (Frame& frame : wet) frame *= gate.gainFor(louderOf(frame), threshold);
        mixDryWet(block, wet, smooth(DryWet));
    }

    Gate gate;
    LineBank<1, 16384> preDelayLine;
    Diffuser diffuser;
    Tank tank;
};

}  // namespace

constexpr EffectDescriptor reverbLarge2 =
    describe<MonoReverb<GatePlace::None>, largeParameters>("Reverb Large 2");
constexpr EffectDescriptor reverbInGate =
    describe<MonoReverb<GatePlace::Input>, inGateParameters>("Reverb In Gate");
constexpr EffectDescriptor reverbOutGate =
    describe<MonoReverb<GatePlace::Output>, outGateParameters>("Reverb Out Gate");

}  // namespace Zel::FixedBlock
