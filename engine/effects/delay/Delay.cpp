/*
 * Supplies a table of rows and passes it to the base class, which does the processing.
 */
#include "engine/effects/delay/Delay.h"

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M {

// Rows follow the order of the enums. The base finds PingPong and Ratio by their keys, so a
// changed key would cut them off. Ratio at 0.5 leaves both sides at full length.
const kxParameterInfo Delay::parameters[] = {
    {Sync, "Sync", 0, 1.0f, "Sync", &SharedTypes::onOff},
    {Time, "Time", 0, noteValue(8), "Time", &timeType},
    {Feedback, "Feedback", 0, 0.4f, "Feedback", &SharedTypes::percent},
    {LowCut, "LowCut", 0, 0.4f, "Low Cut", &SharedTypes::lowFrequency, "Each echo is thinner"},
    {HighCut, "HighCut", 0, 0.7f, "High Cut", &SharedTypes::highFrequency, "Each echo is duller"},
    {Mix, "Mix", 0, 0.25f, "Mix", &SharedTypes::percent},
    {PingPong, "PingPong", 0, 0.0f, "Ping-Pong", &SharedTypes::onOff, "Echoes change sides"},
    {Ratio, "Ratio", 0, 0.5f, "Left:Right", &SharedTypes::delayRatio, "Shortens the echoes of one side"},
};

Delay::Delay(kxDSP_Parent* owner, H3ProcessContext* context)
    : DelayEffect(owner, context, parameters, parameterCount) {}

}  // namespace Zel::H3M
