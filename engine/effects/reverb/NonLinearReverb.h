#pragma once

#include "engine/blocks/delay/CrossfadedTaps.h"
#include "engine/blocks/filters/FirstOrder.h"
#include "engine/blocks/reverb/StereoDiffuser.h"
#include "engine/effects/common/DryWetEffect.h"

namespace Zel::H3M {

// A burst of reverb that ends all at once, as on gated drums, or that swells
// up to its end as if played backwards.
class NonLinearReverb final : public DryWetEffect {
public:
    enum Parameter : int32_t { PreDelay, Time, Shape, Density, HighCut, Mix, parameterCount };

    NonLinearReverb(kxDSP_Parent* owner, H3ProcessContext* context);

    void setParameter(int32_t index, float value) override;  // audio

private:
    static constexpr size_t tapCount = 16;  // of each side
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void makeWet(float* const* channels, int32_t frames) override;
    void updateTaps();
    void tuneHighCuts();

    FirstOrderLowPass<> highCuts[2];
    BlockSmoother highCut;  // logarithm of a fraction of Nyquist
    StereoDiffuser diffuser;
    DelayRing rings[2];
    CrossfadedTaps<2 * tapCount> taps;
    BlockSmoother gains[tapCount];
};

}  // namespace Zel::H3M
