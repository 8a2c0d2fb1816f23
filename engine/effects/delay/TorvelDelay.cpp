#include "engine/effects/delay/TorvelDelay.h"

#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

const kxParameterInfo TorvelDelay::parameters[] = {
    {Sync, "Sync", 0, 1.0f, "Sync", &SharedTypes::onOff},
    {Time, "Time", 0, noteValue(8), "Left Time", &timeType},
    {Feedback, "Feedback", 0, 0.45f, "Feedback", &SharedTypes::percent},
    {LowCut, "LowCut", 0, 0.45f, "Low Cut", &SharedTypes::lowFrequency, "Each echo is thinner"},
    {HighCut, "HighCut", 0, 0.65f, "High Cut", &SharedTypes::highFrequency, "Each echo is duller"},
    {Mix, "Mix", 0, 0.3f, "Mix", &SharedTypes::percent},
    {TimeRight, "TimeRight", 0, noteValue(9), "Right Time", &timeType},
    {Ratio, "Ratio", 0, 0.5f, "Left:Right", &SharedTypes::delayRatio, "Shortens the echoes of one side"},
};

TorvelDelay::TorvelDelay(kxDSP_Parent* owner, H3ProcessContext* context)
    : DelayEffect(owner, context, parameters, parameterCount),
      syncedTimeRight(variant(parameters[TimeRight], &noteValueType)) {}

const kxParameterInfo* TorvelDelay::getParameterInfo(int32_t index) const {
    return index == TimeRight && isSynced() ? &syncedTimeRight : DelayEffect::getParameterInfo(index);
}

void TorvelDelay::setParameter(int32_t index, float value) {
    DelayEffect::setParameter(index, value);
    if (index == TimeRight) updateTimes();
}

}  // namespace Zel::H3M
