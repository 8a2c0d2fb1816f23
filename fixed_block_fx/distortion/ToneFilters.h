#pragma once

#include "fixed_block_fx/filters/FilterState.h"

namespace Zel::FixedBlock {

// The three filters that one "Tone" control moves. Their owner sets them up and decides their order.
struct ToneFilters {
    void toneSweep(float tone) {
        highPass.tune(0.6911337f * tone);                // up to 300 Hz
        bandPass.tune(0.6911337f + 0.16549774f * tone);  // 300 Hz to 3 kHz
        lowPass.tune(0.956271f + 0.036715467f * tone);   // 12 to 20 kHz
    }

    FilterState highPass, bandPass, lowPass;
};

}  // namespace Zel::FixedBlock
