#pragma once

#include "engine/effects/delay/PatternDelay.h"

namespace Zel::H3M {

// A rhythm of four echoes, each with its position, level and pan. The whole pattern repeats after its time.
class MultiTapDelay final : public PatternDelay<2> {
public:
    enum Parameter : int32_t { FirstTap = commonCount, parameterCount = FirstTap + tapCount * commonTapRows };

    // With strong feedback, the pattern can grow by itself.
    MultiTapDelay(kxDSP_Parent* owner, H3ProcessContext* context, bool hasStrongFeedback)
        : PatternDelay(owner, context, parameters, parameterCount, FirstTap, commonTapRows,
                       hasStrongFeedback) {}

private:
    static const kxParameterInfo parameters[parameterCount];

    Gains gainsAt(float pan, float gain) const override { return stereoGains(pan, gain); }
    void makeWet(float* const* channels, int32_t frames) override;
};

}  // namespace Zel::H3M
