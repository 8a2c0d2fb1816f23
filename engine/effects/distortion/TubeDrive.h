#pragma once

#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// A single tube: warm overdrive that distorts the highs first, by pre-emphasis and de-emphasis.
class TubeDrive final : public H3Effect {
public:
    TubeDrive(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { Drive, Headroom, Saturation, Output, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    struct Side {
        float emphasis = 0.0f;
        float dc = -0.21891f;  // as silence leaves it
        float highCut = 0.0f;
    };

    void updateGains();

    BlockSmoother drive, outputGain;
    BlockSmoother headroomGain;       // before the tube, and undone after it
    BlockSmoother emphasis, highCut;  // coefficients
    float dcCoefficient = 0.0f;
    Side sides[2];
};

}  // namespace Zel::H3M
