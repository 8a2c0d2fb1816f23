#pragma once

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Pans each side of a stereo sound, with a level and a polarity of its own.
class StereoPanTrim final : public H3Effect {
public:
    StereoPanTrim(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        LevelL,
        PanL,
        PhaseLL,
        PhaseLR,
        LevelR,
        PanR,
        PhaseRL,
        PhaseRR,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    void placeSide(int32_t level, BlockSmoother& toLeft, BlockSmoother& toRight) const;

    bool changed = false;
    BlockSmoother leftToLeft, leftToRight, rightToLeft, rightToRight;
};

}  // namespace Zel::H3M
