/*
 * Computes one block of the reverb tail from the two early signals. All delay lines are read first
 * and written last, so a branch hears what its predecessor put out a ring delay ago, and the order
 * of the branches doesn't matter. This needs delays of at least one block.
 */
#include "fixed_block_fx/reverbs/Tank.h"

namespace Zel::FixedBlock {

void Tank::reset() {
    dampingStates = {};
    firstAllpasses.clear();
    secondAllpasses.clear();
    tankDelayLines.clear();
}

StereoBlock Tank::process(const SplitBlock& early, const Design& design, Settings settings, CutFilters cuts) {
    // Not const, since the loop below reuses both arrays for the blocks to be written.
    auto first = firstAllpasses.read(design.firstAllpassDelays);
    auto second = secondAllpasses.read(design.secondAllpassDelays);
    const auto circulating = tankDelayLines.read(design.ringDelays);

    // With the frames in the outer loop, the processor overlaps the six recursions.
    for (int n = 0; n < blockFrames; ++n)
        for (size_t j = 0; j < branches; ++j)
            second[j][n] = cuts.highCutShelf(second[j][n], dampingStates[j]);

    const float diffusion = settings.diffusion;
    std::array<MonoBlock, branches> out;
    for (size_t j = 0; j < branches; ++j) {
        const MonoBlock& fromBefore = circulating[(j + branches - 1) % branches];
        const float feedback = settings.decay * design.ringFactors[j];
        for (int n = 0; n < blockFrames; ++n) {
            // The two all-passes have opposite signs. With diffusion 0.5, 1 coming in and 0.4
            // delayed, the first stores 0.8 and passes on 0.8.
            const float intoFirst = early[j % 2][n] - diffusion * first[j][n];
            const float diffused = diffusion * intoFirst + first[j][n];
            const float intoSecond = (feedback * fromBefore[n] + diffusion * second[j][n]) + diffused;
            out[j][n] = second[j][n] - diffusion * intoSecond;
            first[j][n] = intoFirst;
            second[j][n] = intoSecond;
        }
    }
    firstAllpasses.write(first);
    secondAllpasses.write(second);
    tankDelayLines.write(out);

    SplitBlock wet;
    for (int n = 0; n < blockFrames; ++n) {
        // Branches 1 to 4 sound the same on both sides; branch 5 is added on the left and branch 0
        // on the right.
        const float shared = 0.38f * out[1][n] + 0.45f * out[2][n] + 0.4f * out[3][n] + 0.45f * out[4][n];
        wet[0][n] = settings.earlyGain * early[0][n] + shared + 0.55f * out[5][n];
        wet[1][n] = settings.earlyGain * early[1][n] + shared + design.rightTapWeight * out[0][n];
    }
    return joinBlock(wet);
}

}  // namespace Zel::FixedBlock
