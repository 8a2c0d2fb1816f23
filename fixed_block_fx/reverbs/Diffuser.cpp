/*
 * Smears a mono block through four all-passes in series. The delayed blocks are read together,
 * updated in place and written back together, which works because no delay is shorter than a
 * block.
 */
#include "fixed_block_fx/reverbs/Diffuser.h"

namespace Zel::FixedBlock {

void Diffuser::reset() {
    cutState = {};
    diffuserLines.clear();
}

MonoBlock Diffuser::process(MonoBlock block, const Design& design, float density, CutFilters cuts) {
    auto delayed = diffuserLines.read(design.delays);
    if (design.cutPlace == CutPlace::InFirstAllpass) cuts.cut(delayed[0], cutState);
    for (size_t line = 0; line < delayed.size(); ++line) {
        const float coefficient = design.signs[line] * density;
        for (int n = 0; n < blockFrames; ++n) {
            // With a coefficient of 0.5, an impulse of 1 gives 0.5 at once and 0.75 one delay
            // later.
            const float stored = block[n] - coefficient * delayed[line][n];
            block[n] = coefficient * stored + delayed[line][n];
            delayed[line][n] = stored;
        }
    }
    diffuserLines.write(delayed);
    if (design.cutPlace == CutPlace::AfterAllpasses) cuts.cut(block, cutState);
    return block;
}

}  // namespace Zel::FixedBlock
