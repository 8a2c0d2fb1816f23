#pragma once

#include "engine/effects/reverb/PlateTank.h"
#include "engine/effects/reverb/PreDelayLine.h"
#include "engine/effects/reverb/ReverbEffect.h"

namespace Zel::H3M {

// A bright, dense plate that starts at once and is slightly modulated.
class DattorroReverb : public ReverbEffect {
public:
    enum Parameter : int32_t { Diffusion = commonCount, ModRate, ModDepth, parameterCount };

    DattorroReverb(kxDSP_Parent* owner, H3ProcessContext* context)
        : DattorroReverb(owner, context, parameterCount, true) {}

    void setParameter(int32_t index, float value) override;  // audio

protected:
    DattorroReverb(kxDSP_Parent* owner, H3ProcessContext* context, int32_t publicCount, bool canSway)
        : ReverbEffect(owner, context, parameters, publicCount, parameterCount), canSway(canSway) {}

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void makeWet(float* const* channels, int32_t frames) override;
    void updatePreDelay() override;
    void updateRoom() override;

    PreDelayLine preDelay;
    PlateTank tank;
    const bool canSway;
};

// The same plate, unmodulated, with only the knobs that are used most.
class DattorroReverbSimplified final : public DattorroReverb {
public:
    DattorroReverbSimplified(kxDSP_Parent* owner, H3ProcessContext* context)
        : DattorroReverb(owner, context, commonCount, false) {}
};

}  // namespace Zel::H3M
