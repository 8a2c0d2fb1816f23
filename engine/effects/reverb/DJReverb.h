#pragma once

#include "engine/blocks/filters/DJFilter.h"
#include "engine/blocks/reverb/DJReverbTank.h"
#include "engine/effects/common/DryWetEffect.h"
#include "engine/effects/reverb/DenseStart.h"
#include "engine/effects/reverb/TunedTank.h"

namespace Zel::H3M {

// One knob from a touch of room to a wash that swallows everything, and one that filters it.
class DJReverb final : public DryWetEffect {
public:
    enum Parameter : int32_t { Depth, Filter, Resonance, parameterCount };

    DJReverb(kxDSP_Parent* owner, H3ProcessContext* context);

    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override { room.settle(); }
    void makeWet(float* const* channels, int32_t frames) override;

    DenseStart<> denseStart;
    TunedTank<DJReverbTank> room;
    DJFilter filter;
};

}  // namespace Zel::H3M
