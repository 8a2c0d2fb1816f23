#pragma once

#include "engine/effects/eq/SixBandEQ.h"

namespace Zel::H3M {

// The six-band equaliser for five channels at once: all but the LFE.
class SurroundParametricEQ final : public SixBandEQ {
public:
    SurroundParametricEQ(kxDSP_Parent* owner, H3ProcessContext* context)
        : SixBandEQ(owner, context, surroundTable) {}

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
};

}  // namespace Zel::H3M
