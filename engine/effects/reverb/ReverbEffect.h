#pragma once

#include "engine/effects/common/DryWetEffect.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

// What all reverbs have in common. Their time is that of the middle frequencies, whatever the size of the
// room; highs and lows last longer or shorter than that.
class ReverbEffect : public DryWetEffect {
public:
    void setParameter(int32_t index, float value) override;  // audio

protected:
    // Each reverb's table starts with these rows.
    enum CommonParameter : int32_t { PreDelay, RTimeMain, RoomSize, RTimeHigh, Mix, commonCount };

    ReverbEffect(kxDSP_Parent* owner, H3ProcessContext* context, const kxParameterInfo* table,
                 int32_t publicCount, int32_t totalCount)
        : DryWetEffect(owner, context) {
        registerParameters(table, publicCount, totalCount);
    }

    virtual void updatePreDelay() = 0;
    virtual void updateRoom() = 0;  // after a change of time, size or high decay

    // Evens out how loud reverbs and their times are.
    void setLevel(float gain) {
        level = gain;
        setMix(getParameter(Mix), level);
    }

    static const kxParameterTypeSquared preDelayType;
    static const kxParameterTypeSec timeType;
    static const kxParameterTypeExp bandTimeType;  // of highs or lows, in percent of the rest

    float plain(int32_t index) const { return infoTable[index].type->toPlain(getParameter(index)); }

private:
    float level = 1.0f;
};

}  // namespace Zel::H3M
