#pragma once

#include "fixed_block_fx/filters/Coefficients.h"

namespace Zel::FixedBlock {

// Sets the gain of a PeakingEQ filter of slope 1, after its resonance. Its band-pass has the gain Q, so a
// deep cut at a high Q would pass through zero and come out as a boost: cuts are divided by Q.
inline void setBellGain(FilterState& bell, float gain) {
    const float quality = qualityOf(bell.resonance);
    bell.gain = gain < 0.0f && quality > 1.0f ? gain / quality : gain;
}

}  // namespace Zel::FixedBlock
