#pragma once

#include "engine/blocks/filters/StateVariableFilter.h"
#include "engine/blocks/reverb/EarlyReflections.h"
#include "engine/blocks/reverb/ReverbTank.h"
#include "engine/blocks/smoothing/ControlTick.h"
#include "engine/effects/reverb/DenseStart.h"
#include "engine/effects/reverb/ReverbEffect.h"
#include "engine/effects/reverb/TunedTank.h"

namespace Zel::H3M {

// A natural room: its first reflections tell how big it is, then comes a smooth tail.
class StereoReverb : public ReverbEffect {
public:
    enum Parameter : int32_t {
        Room = commonCount,
        Early,
        ReverbDelay,
        RTimeLow,
        RTFreqLow,
        RTFreqHigh,
        Density,
        Ambience,
        LowCut,
        parameterCount
    };

    StereoReverb(kxDSP_Parent* owner, H3ProcessContext* context)
        : StereoReverb(owner, context, parameterCount) {}

    void setParameter(int32_t index, float value) override;  // audio

protected:
    // The other parameters keep their defaults.
    StereoReverb(kxDSP_Parent* owner, H3ProcessContext* context, int32_t publicCount)
        : ReverbEffect(owner, context, parameters, publicCount, parameterCount), room(TankTunings::stereo) {}

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void makeWet(float* const* channels, int32_t frames) override;
    void updatePreDelay() override;
    void updateRoom() override;
    void cutLows(float* const* channels, int32_t frames);

    EarlyReflections reflections;
    DenseStart<> denseStart;
    TunedTank<ReverbTank> room;
    BlockSmoother early, tail;  // gains
    StateVariableFilter lowCut;
    BlockSmoother lowCutHz;
    ControlTick lowCutTick;
};

// The same room with only the knobs that are used most.
class StereoReverbSimplified final : public StereoReverb {
public:
    StereoReverbSimplified(kxDSP_Parent* owner, H3ProcessContext* context)
        : StereoReverb(owner, context, commonCount) {}
};

}  // namespace Zel::H3M
