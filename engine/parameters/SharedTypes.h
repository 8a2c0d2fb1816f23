#pragma once

#include "engine/parameters/CurveTypes.h"
#include "engine/parameters/DisplayTypes.h"
#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

// Types that many effects and instruments point at from their parameter tables: &SharedTypes::lowFrequency.
namespace SharedTypes {

extern const kxParameterTypePercent percent;  // 0 to 100 %

// Effects
extern const kxParameterTypeExp lowFrequency;   // 20 Hz to 1 kHz
extern const kxParameterTypeExp highFrequency;  // 1 to 20 kHz
extern const kxParameterInterpolated<kxParameterTypeExp> lowFrequencyTable;
extern const kxParameterInterpolated<kxParameterTypeExp> highFrequencyTable;
extern const kxParameterInterpolated<kxParameterTypedB> level;         // up to 0 dB
extern const kxParameterInterpolated<kxParameterTypedB> boostedLevel;  // up to 12 dB
extern const kxParameterTypeLfoRate lfoRate;                           // 0.01 to 10 Hz
extern const kxParameterTypeDelayRatio delayRatio;
extern const kxParameterTypeString outIn;

// Modulators of instruments
extern const kxParameterTypeString triggerMode;
extern const kxParameterTypeString lfoShape;
extern const kxParameterTypeString repeatCount;
extern const kxParameterTypeString timeMode;
extern const kxParameterTypeString polarity;
extern const kxParameterTypeString pattern;
extern const kxParameterTypeString stepShape;
extern const kxParameterTypeString stepPattern;
extern const kxParameterTypeString noteValueLongFirst;   // "8/4" to "1/64"
extern const kxParameterTypeString noteValueShortFirst;  // "1/64" to "8/4"
extern const kxParameterTypeString syncMode;
extern const kxParameterTypeString noChoice;
extern const kxParameterTypeLfoRate fastLfoRate;  // 0.01 to 60 Hz
extern const kxParameterTypeLFORateMod lfoRateModulation;
extern const kxParameterTypeLFORateMod steppedLfoRateModulation;
extern const kxParameterTypeExp fallingTime;  // 50 s down to 10 ms
extern const kxParameterTypeTorvelLFOFade lfoFade;

}  // namespace SharedTypes
}  // namespace Zel::H3M
