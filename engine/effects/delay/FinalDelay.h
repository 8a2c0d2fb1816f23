#pragma once

#include "engine/blocks/filters/SweptFilter.h"
#include "engine/effects/delay/DelayEffect.h"

namespace Zel::H3M {

// Echoes between two steep filters that may resonate: with much feedback they begin to self-oscillate.
class FinalDelay final : public DelayEffect {
public:
    enum Parameter : int32_t { Resonance = commonCount, PingPong, Ratio, parameterCount };

    FinalDelay(kxDSP_Parent* owner, H3ProcessContext* context)
        : DelayEffect(owner, context, parameters, parameterCount) {}

    void setParameter(int32_t index, float value) override;  // audio

private:
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void updateCuts() override;
    void makeWet(float* const* channels, int32_t frames) override;

    SweptFilter lowCut{SweptFilter::Highpass}, highCut{SweptFilter::Lowpass};
};

}  // namespace Zel::H3M
