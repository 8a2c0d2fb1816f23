#pragma once

#include "engine/effects/delay/PatternDelay.h"

namespace Zel::H3M {

// A rhythm of four echoes that come from anywhere around the listener.
class MultiTapSurround final : public PatternDelay<5> {
public:
    enum Parameter : int32_t { FirstTap = commonCount, parameterCount = FirstTap + tapCount * commonTapRows };

    MultiTapSurround(kxDSP_Parent* owner, H3ProcessContext* context)
        : PatternDelay(owner, context, parameters, parameterCount, FirstTap, commonTapRows) {
        useSurround();
    }

private:
    static const kxParameterInfo parameters[parameterCount];

    Gains gainsAt(float direction, float gain) const override;
    void makeWet(float* const* channels, int32_t frames) override;
};

}  // namespace Zel::H3M
