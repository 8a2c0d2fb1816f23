#pragma once

#include "engine/blocks/filters/StateVariableFilter.h"
#include "engine/effects/delay/PatternDelay.h"

namespace Zel::H3M {

// A rhythm of four echoes, each with a filter of its own. The feedback has a delay of its own: a long one
// weaves the pattern into itself, a short one makes it ring.
class FilterTapDelay final : public PatternDelay<2> {
public:
    enum Parameter : int32_t {
        FeedbackTime = commonCount,
        Resonance,
        FirstTap,
        parameterCount = FirstTap + tapCount * 4,
    };

    FilterTapDelay(kxDSP_Parent* owner, H3ProcessContext* context)
        : PatternDelay(owner, context, parameters, parameterCount, FirstTap, tapRows) {}

    void setParameter(int32_t index, float value) override;  // audio

private:
    enum : int32_t { Colour = commonTapRows, tapRows };  // the fourth row of each tap
    static const kxParameterInfo parameters[parameterCount];

    Gains gainsAt(float pan, float gain) const override { return stereoGains(pan, gain); }
    void build() override;
    void settle() override;
    void updateTimes() override;
    void makeWet(float* const* channels, int32_t frames) override;
    void tune();

    StateVariableFilter filters[tapCount];
    BlockSmoother colours[tapCount];  // of the filters, 0..1
    BlockSmoother resonance;          // 0..1
};

}  // namespace Zel::H3M
