#pragma once

#include "engine/effects/H3Effect.h"
#include "engine/effects/common/ControlTick.h"
#include "engine/effects/common/DelayRing.h"
#include "engine/effects/common/Glide.h"
#include "engine/effects/common/SweepPhase.h"

namespace Zel::H3M {

// The string machine's chorus: three voices that drift slowly and shimmer.
class Ensemble final : public H3Effect {
public:
    Ensemble(kxDSP_Parent* owner, H3ProcessContext* context);

    bool prepare(H3ProcessContext* context) override;        // message thread, audio stopped
    void setParameter(int32_t index, float value) override;  // audio

private:
    void render(float** in, float** out, int32_t frames, int32_t* flags, int32_t offset) override;  // audio

    enum Parameter : int32_t { Rate, Depth, Delay, Shimmer, Width, Mix, parameterCount };
    static const kxParameterInfo parameters[parameterCount];

    void aimTaps();

    DelayRing ring;
    GlidingTap taps[3];
    ControlTick tick;
    SweepPhase sweep;
    float increment = 0.0f;  // of the sweep, per tick
    Glide depth, delay;      // samples; move with the ticks, as the shimmer does
    Glide shimmer;           // share of the depth

    bool isGliding = false;
    Glide dry, ringInput, width;
};

}  // namespace Zel::H3M
