#pragma once

#include "engine/effects/delay/DelayEffect.h"
#include "engine/effects/delay/TapPattern.h"

namespace Zel::H3M {

// A rhythm of four echoes, each with its place, level and side. The whole pattern comes back after its time.
class MultiTapDelay final : public DelayEffect {
public:
    // Each tap has three rows.
    enum Parameter : int32_t { FirstTap = commonCount, parameterCount = FirstTap + 3 * 4 };

    // With strong feedback, the pattern can grow by itself.
    MultiTapDelay(kxDSP_Parent* owner, H3ProcessContext* context, bool hasStrongFeedback);

    void setParameter(int32_t index, float value) override;  // audio

private:
    enum TapParameter : int32_t { Place, Level, Pan, tapParameterCount };
    static const kxParameterInfo parameters[parameterCount];

    void build() override;
    void settle() override;
    void updateTimes() override;
    void makeWet(float* const* channels, int32_t frames) override;

    TapPattern<2> pattern;
};

}  // namespace Zel::H3M
