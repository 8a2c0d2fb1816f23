#pragma once

#include "engine/effects/delay/DelayEffect.h"
#include "engine/effects/delay/Ducker.h"

namespace Zel::H3M {

// Echoes that duck while the input plays, and come up in the pauses.
class DynamicDelay final : public DelayEffect {
public:
    enum Parameter : int32_t { Ducking = commonCount, Threshold, Release, PingPong, parameterCount };

    DynamicDelay(kxDSP_Parent* owner, H3ProcessContext* context)
        : DelayEffect(owner, context, parameters, parameterCount) {}

    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void makeWet(float* const* channels, int32_t frames) override;

    Ducker ducker;
};

}  // namespace Zel::H3M
