#pragma once

#include "engine/blocks/reverb/StereoDiffuser.h"
#include "engine/effects/delay/DelayEffect.h"

namespace Zel::H3M {

// Echoes that dissolve: each is softer than the one before, until they are a reverb.
class DiffusorDelayMKII final : public DelayEffect {
public:
    enum Parameter : int32_t { Density = commonCount, CloudSize, PingPong, parameterCount };

    DiffusorDelayMKII(kxDSP_Parent* owner, H3ProcessContext* context)
        : DelayEffect(owner, context, parameters, parameterCount) {}

    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void updateTimes() override;
    void makeWet(float* const* channels, int32_t frames) override;

    StereoDiffuser diffuser;
};

}  // namespace Zel::H3M
