#pragma once

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// Folds a 5.1 sound into stereo, all of it or some of its channels, with levels and widths.
class SurroundDownmix final : public H3Effect {
public:
    SurroundDownmix(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t {
        LevelL,
        LevelR,
        WidthLR,
        LevelLs,
        LevelRs,
        WidthLsRs,
        DownmixLsRs,
        LevelC,
        DownmixC,
        LevelLFE,
        DownmixLFE,
        Output,
        parameterCount
    };
    static const kxParameterInfo parameters[parameterCount];

    // A left and a right channel. narrowing: 0.5 is mono, below 0 the pair gets wider.
    struct Pair {
        BlockSmoother left, right, narrowing;
    };

    void aimGains();

    bool changed = false;
    Pair front, rear;
    BlockSmoother centre, lfe;
    BlockSmoother rearFolded, centreFolded, lfeFolded;  // 1 into left and right, 0 on their own channels
};

}  // namespace Zel::H3M
