#pragma once

#include "engine/blocks/reverb/EarlyReflections.h"
#include "engine/blocks/reverb/SurroundHighCut.h"
#include "engine/blocks/reverb/SurroundReverbTank.h"
#include "engine/effects/reverb/DenseStart.h"
#include "engine/effects/reverb/ReverbEffect.h"
#include "engine/effects/reverb/TunedTank.h"

namespace Zel::H3M {

// A natural room around the listener. The LFE passes dry.
class SurroundReverb final : public ReverbEffect {
public:
    enum Parameter : int32_t { Room = commonCount, Early, RTFreqHigh, HighCut, parameterCount };

    SurroundReverb(kxDSP_Parent* owner, H3ProcessContext* context);

    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void makeWet(float* const* channels, int32_t frames) override;
    void updatePreDelay() override;
    void updateRoom() override;

    SurroundHighCut highCut;
    BlockSmoother cutoff;  // of the high cut, logarithm of a fraction of Nyquist
    SurroundEarlyReflections reflections;
    DenseStart<5> denseStart;
    TunedTank<SurroundReverbTank> room;
    BlockSmoother early, tail;  // gains
};

}  // namespace Zel::H3M
