/*
 * Makes three reverbs out of one template, with the room as a template argument. A block is split,
 * pre-delayed, halved and diffused, and the tank's answer is then mixed into the untouched dry
 * block.
 */
#include "fixed_block_fx/frame/Describe.h"
#include "fixed_block_fx/reverbs/Rooms.h"

namespace Zel::FixedBlock {

namespace {

// Each channel has its own pre-delay and diffuser, and both feed one tank. Only "DryWet" is smoothed.
template <const Room& room>
struct StereoReverb : Reverb {
    void updateParam(int32_t index) { applyLaws(index, room.laws); }

    void reset() {
        preDelayBuffer.clear();
        for (Diffuser& diffuser : diffusers) diffuser.reset();
        tank.reset();
    }

    void process(StereoBlock& block) {
        const CutFilters cuts(paramTarget[LoCut], paramTarget[HiCut]);
        // The rooms' laws add 128 interleaved samples, so the pre-delay is at least 64 frames.
        SplitBlock early = preDelayBuffer.delay(splitBlock(block), halfPreDelay());
        for (int side = 0; side < 2; ++side)
            early[side] = diffusers[side].process(scaled(early[side], 0.5f), room.diffusers[side],
                                                  paramTarget[Density], cuts);
        // Filled by position: gain of the early signal, diffusion, decay. All are floats, so a
        // swapped pair would still compile.
        const Tank::Settings settings = {paramTarget[Early], paramTarget[Diffusion], paramTarget[Decay]};
        mixDryWet(block, tank.process(early, room.tank, settings, cuts), smooth(DryWet));
    }

    LineBank<2, 8192> preDelayBuffer;
    Diffuser diffusers[2];
    Tank tank;
};

}  // namespace

constexpr EffectDescriptor reverbLarge = describe<StereoReverb<largeRoom>, largeParameters>("Reverb Large");
constexpr EffectDescriptor reverbMedium =
    describe<StereoReverb<mediumRoom>, smallerParameters>("Reverb Medium");
constexpr EffectDescriptor reverbSmall = describe<StereoReverb<smallRoom>, smallerParameters>("Reverb Small");

}  // namespace Zel::FixedBlock
