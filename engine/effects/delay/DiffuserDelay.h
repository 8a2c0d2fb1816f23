#pragma once

#include "engine/blocks/reverb/StereoDiffuser.h"
#include "engine/effects/delay/DelayEffect.h"

namespace Zel::H3M {

// Echoes in soft focus: each is a small cloud, and all are equally soft.
class DiffuserDelay final : public DelayEffect {
public:
    enum Parameter : int32_t { Density = commonCount, CloudSize, parameterCount };

    DiffuserDelay(kxDSP_Parent* owner, H3ProcessContext* context)
        : DelayEffect(owner, context, parameters, parameterCount) {}

    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void updateTimes() override;
    void makeWet(float* const* channels, int32_t frames) override;

    StereoDiffuser diffuser;
    CrossfadedTaps<1> early;  // the diffuser's input; its clouds then fall on the beat
};

}  // namespace Zel::H3M
