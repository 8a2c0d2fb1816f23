#pragma once

#include "engine/blocks/filters/AllpassCrossover.h"
#include "engine/blocks/filters/FirstOrder.h"
#include "engine/effects/reverb/PreDelayLine.h"
#include "engine/effects/reverb/ReverbEffect.h"
#include "engine/effects/reverb/SpringTank.h"

namespace Zel::H3M {

// The twang of a guitar amplifier's springs: no highs, no deep lows, and a chirp in each echo.
class SpringReverb final : public ReverbEffect {
public:
    enum Parameter : int32_t { Tension = commonCount, LowCut, parameterCount };

    SpringReverb(kxDSP_Parent* owner, H3ProcessContext* context)
        : ReverbEffect(owner, context, parameters, parameterCount, parameterCount) {}

    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void makeWet(float* const* channels, int32_t frames) override;
    void updatePreDelay() override;
    void updateRoom() override;

    PreDelayLine preDelay;
    StereoAllpassCrossover highCut;
    std::array<FirstOrderHighPass<>, 2> lowCuts;
    SpringTank springs;
};

}  // namespace Zel::H3M
