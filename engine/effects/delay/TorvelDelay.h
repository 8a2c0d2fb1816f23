#pragma once

#include "engine/effects/delay/DelayEffect.h"

namespace Zel::H3M {

// Two delays side by side, each with a time of its own. The ratio pulls them off the beat.
class TorvelDelay final : public DelayEffect {
public:
    enum Parameter : int32_t { TimeRight = commonCount, Ratio, parameterCount };

    TorvelDelay(kxDSP_Parent* owner, H3ProcessContext* context);

    void setParameter(int32_t index, float value) override;  // audio
    bool hasDynamicParameterInfo(int32_t index) const override { return index == Time || index == TimeRight; }
    const kxParameterInfo* getParameterInfo(int32_t index) const override;

private:
    static const kxParameterInfo parameters[parameterCount];
    const kxParameterInfo syncedTimeRight;

    void updateTimes() override { setTimes(skewed({delayOf(Time), delayOf(TimeRight)})); }
};

}  // namespace Zel::H3M
