#pragma once

#include "engine/blocks/reverb/DJReverbTank.h"
#include "engine/effects/reverb/DenseStart.h"
#include "engine/effects/reverb/TankReverb.h"

namespace Zel::H3M {

// A plain reverb that uses little CPU: for many at a time.
class EconomyReverb final : public TankReverb<DJReverbTank> {
public:
    enum Parameter : int32_t { Width = commonCount, parameterCount };

    EconomyReverb(kxDSP_Parent* owner, H3ProcessContext* context);

    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void makeWet(float* const* channels, int32_t frames) override;

    DenseStart<> denseStart;
    BlockSmoother width;
};

}  // namespace Zel::H3M
