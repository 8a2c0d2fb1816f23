/*
 * Runs a stereo block through a pre-delay, a diffuser for each side and a ring of six recursive
 * branches, then mixes weighted taps of the ring with the dry signal. The delay lines of the ring
 * are read for a whole block before the new block is written, so their delays may not be shorter
 * than a block. A slow envelope of the input's power carries over from block to block and steers
 * the tap weights.
 */
#include "fixed_block_fx/frame/Describe.h"
#include "fixed_block_fx/reverbs/Diffuser.h"
#include "fixed_block_fx/reverbs/Reverb.h"

namespace Zel::FixedBlock {

namespace {

constexpr auto parameters = reverbParameters({.decay = 50, .loCut = 0, .hiCut = 0, .lowestPreDelay = 0});
// Full PreDelay gives 8192 interleaved samples, so 4096 frames, which fit in preDelayBuffer.
// Diffusion ends at 0.92: it has to stay below 1, or the all-pass recursion would not die out.
constexpr Reverb::Laws laws = {
    {{8192.0f, 0.0f}, {1.0f, 0.0f}, {0.47f, 0.35f}, {0.47f, 0.45f}, {0.85f, 0.0f}}};

constexpr Diffuser::Design diffuserDesigns[] = {
    {.delays = {218, 486, 868, 745}, .signs = {1.0f, 1.0f, 1.0f, 1.0f}},
    {.delays = {133, 333, 492, 631}, .signs = {1.0f, 1.0f, 1.0f, 1.0f}},
};

constexpr size_t branches = 6;
using BranchBlocks = std::array<MonoBlock, branches>;
constexpr std::array<int32_t, branches> allpassDelays = {1169, 764, 1387, 895, 1316, 1010};
constexpr std::array<int32_t, branches> ringDelays = {2984, 4028, 3471, 4551, 3925, 5724};

// A ring of six branches, each one all-pass and a long delay with both cut filters behind it. "Early" adds a
// pre-delayed copy to the input, and the power of the input shifts the weights of the output taps.
struct ReverbSpacyState : Reverb {
    void updateParam(int32_t index) { applyLaws(index, laws); }

    void reset() {
        levelEnvelope = 0.01f;
        ringCutStates = {};
        preDelayBuffer.clear();
        for (Diffuser& diffuser : diffusers) diffuser.reset();
        tankAllpassLines.clear();
        tankDelayLines.clear();
    }

    void process(StereoBlock& block) {
        const CutFilters cuts(smooth(LoCut), smooth(HiCut));
        SplitBlock early = splitBlock(block);
        const SplitBlock copies = preDelayBuffer.delay(early, halfPreDelay());
        for (int side = 0; side < 2; ++side) {
            // At Early 1 two full-scale signals add up to twice full scale, and the half brings
            // them back. With Early 0.5, 0.8 now and 0.4 from the pre-delay give 0.5.
            const MonoBlock input = scaled(addScaled(early[side], copies[side], paramTarget[Early]), 0.5f);
            early[side] = diffusers[side].process(input, diffuserDesigns[side], paramTarget[Density], cuts);
        }
        // The arguments are worked out before the call, so mixTaps still measures the dry block.
        mixDryWet(block, mixTaps(runTank(early, cuts), block), smooth(DryWet));
    }

    BranchBlocks runTank(const SplitBlock& early, CutFilters cuts) {
        BranchBlocks delayed = tankAllpassLines.read(allpassDelays),
                     circulating = tankDelayLines.read(ringDelays), out;
        // With the frames in the outer loop, the processor overlaps the six recursions.
        for (int n = 0; n < blockFrames; ++n)
            for (size_t j = 0; j < branches; ++j)
                circulating[j][n] = cuts.cut(circulating[j][n], ringCutStates[j]);

        const float diffusion = paramTarget[Diffusion], decay = paramTarget[Decay];
        for (size_t j = 0; j < branches; ++j) {
            // Branch 0 follows branch 5. Adding branches - 1 keeps the unsigned index from
            // wrapping below zero.
            const MonoBlock& fromBefore = circulating[(j + branches - 1) % branches];
            for (int n = 0; n < blockFrames; ++n) {
                // One all-pass step. With diffusion 0.5, an input of 1 and 0.4 from the line, 0.8
                // is stored and 0.5 * 0.8 + 0.4 = 0.8 goes out.
                const float stored = (decay * fromBefore[n] - delayed[j][n] * diffusion) + early[j % 2][n];
                out[j][n] = stored * diffusion + delayed[j][n];
                // The array that was read becomes the block to write, so this must follow the last
                // use of the old sample.
                delayed[j][n] = stored;
            }
        }
        tankAllpassLines.write(delayed);
        // Stored uncut: the cut filters work on the samples when they come back out.
        tankDelayLines.write(out);
        return out;
    }

    // Loud input turns the weights of the even branches negative.
    StereoBlock mixTaps(const BranchBlocks& out, const StereoBlock& input) {
        MonoBlock power;
        for (int n = 0; n < blockFrames; ++n) {
            const float sum = input[n][0] + input[n][1];
            // The two factors add up to 1, so a steady sum settles at its square. In silence the
            // level halves in about 2300 frames.
            power[n] = levelEnvelope = sum * sum * 0.0003f + levelEnvelope * 0.9997f;
        }
        SplitBlock wet;
        for (int n = 0; n < blockFrames; ++n) {
            const auto tap = [&](size_t j) {
                // With both channels steady at 0.5 the power nears 1, which silences the even
                // branches and doubles the odd ones. At 1.5 the weights are -0.5 and 2.5.
                return out[j][n] * (j % 2 ? 1.0f + power[n] : 1.0f - power[n]);
            };
            // Branch 0 is heard on the left alone and branch 5 on the right alone.
            wet[0][n] = tap(0) * 0.4f + tap(1) * 0.35f + tap(2) * 0.2f + tap(3) * 0.2f + tap(4) * 0.4f;
            wet[1][n] = tap(1) * 0.15f + tap(2) * 0.35f + tap(3) * 0.36f + tap(4) * 0.4f + tap(5) * 0.4f;
        }
        return joinBlock(wet);
    }

    float levelEnvelope = 0.01f;
    std::array<CutFilters::State, branches> ringCutStates;
    LineBank<2, 8192> preDelayBuffer;
    Diffuser diffusers[2];
    LineBank<branches, 2048> tankAllpassLines;
    LineBank<branches, 8192> tankDelayLines;
};

}  // namespace

constexpr EffectDescriptor reverbSpacy = describe<ReverbSpacyState, parameters>("Reverb Spacy");

}  // namespace Zel::FixedBlock
