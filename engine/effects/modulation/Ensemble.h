#pragma once

#include "engine/blocks/delay/DelayRing.h"
#include "engine/blocks/modulators/SweepPhase.h"
#include "engine/blocks/smoothing/BlockSmoother.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/H3Effect.h"

namespace Zel::H3M {

// The string machine's chorus: three voices that drift slowly and shimmer.
class Ensemble final : public H3Effect {
public:
    Ensemble(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio
    void rest(int32_t) override;

    enum Parameter : int32_t { Rate, Depth, Delay, Shimmer, Width, Mix, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    void aimTaps();

    DelayRing ring;
    RampedTap taps[3];
    ControlTick tick;
    SweepPhase sweep;
    float increment = 0.0f;      // of the sweep, per tick
    BlockSmoother depth, delay;  // samples; move with the ticks, as the shimmer does
    BlockSmoother shimmer;       // share of the depth

    bool isSmoothing = false;
    BlockSmoother dry, ringInput, width;
};

}  // namespace Zel::H3M
