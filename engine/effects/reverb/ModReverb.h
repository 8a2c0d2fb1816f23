#pragma once

#include "engine/blocks/reverb/AnimatedReverbTank.h"
#include "engine/effects/reverb/DenseStart.h"
#include "engine/effects/reverb/TankReverb.h"

namespace Zel::H3M {

// A lush hall whose walls slowly move against each other, as if a chorus followed it.
class ModReverb final : public TankReverb<AnimatedReverbTank> {
public:
    enum Parameter : int32_t { ModRate = commonCount, ModDepth, parameterCount };

    ModReverb(kxDSP_Parent* owner, H3ProcessContext* context);

    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void makeWet(float* const* channels, int32_t frames) override;

    DenseStart<> denseStart;
};

}  // namespace Zel::H3M
