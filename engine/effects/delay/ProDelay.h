#pragma once

#include "engine/blocks/reverb/StereoDiffuser.h"
#include "engine/effects/character/DoubleVibrato.h"
#include "engine/effects/delay/DelayEffect.h"
#include "engine/effects/delay/Ducker.h"
#include "engine/effects/delay/EchoCompressor.h"

namespace Zel::H3M {

// The delay with everything: echoes that can be diffused, modulated, ducked while the input plays, and
// compressed.
class ProDelay final : public DelayEffect {
public:
    enum Parameter : int32_t {
        PingPong = commonCount,
        Ratio,
        Density,
        CloudSize,
        ModRate,
        ModDepth,
        Squash,
        Ducking,
        parameterCount
    };

    ProDelay(kxDSP_Parent* owner, H3ProcessContext* context)
        : DelayEffect(owner, context, parameters, parameterCount),
          vibrato(this, context),
          compressor(this, context) {}

    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void updateTimes() override;
    void forward(int32_t index);  // to the effects inside
    void makeWet(float* const* channels, int32_t frames) override;

    StereoDiffuser diffuser;
    DoubleVibrato vibrato;
    EchoCompressor compressor;  // of the feedback
    Ducker ducker;
};

}  // namespace Zel::H3M
