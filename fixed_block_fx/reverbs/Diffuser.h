#pragma once

#include <array>
#include <cstdint>

#include "fixed_block_fx/reverbs/CutFilters.h"
#include "fixed_block_fx/reverbs/LineBank.h"

namespace Zel::FixedBlock {

// The early stage of one channel: four all-passes in series, and the cut filters.
class Diffuser {
public:
    enum class CutPlace { AfterAllpasses, InFirstAllpass };

    struct Design {
        std::array<int32_t, 4> delays;  // 64 to 1024 samples
        CutPlace cutPlace = CutPlace::AfterAllpasses;
        std::array<float, 4> signs = {1.0f, -1.0f, 1.0f, -1.0f};  // of the all-pass coefficients
    };

    void reset();
    MonoBlock process(MonoBlock block, const Design& design, float density, CutFilters cuts);

private:
    CutFilters::State cutState;
    LineBank<4, 1024> diffuserLines;
};

}  // namespace Zel::FixedBlock
