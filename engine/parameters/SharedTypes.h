#pragma once

#include "engine/parameters/CurveTypes.h"
#include "engine/parameters/DisplayTypes.h"
#include "engine/parameters/SteppedTypes.h"

namespace Zel::H3M {

// A preset of a modulator or a sequencer, whose bank may have names of its own. A document comes before the
// name of the bank, so the names of the other list are read as well.
class kxParameterTypePreset final : public kxParameterTypeString {
public:
    kxParameterTypePreset(std::string_view choices, const kxParameterTypePreset& other)
        : kxParameterTypeString(choices), other(other) {}
    float parseText(std::string_view text, float current) const override;

private:
    const kxParameterTypePreset& other;
};

// Types that many effects and instruments point at from their parameter tables: &SharedTypes::lowFrequency.
namespace SharedTypes {

extern const kxParameterTypeOnOff onOff;
extern const kxParameterTypePercent percent;      // 0 to 100 %
extern const kxParameterTypeFloat doublePercent;  // 0 to 200 %
extern const kxParameterTypeBiPercent biPercent;  // -100 to 100 %
extern const kxParameterTypePan pan;
extern const kxParameterTypeNote note;
extern const kxParameterTypeInt bendRange;    // 0 to 12 semitones
extern const kxParameterTypeFloat semitones;  // -12 to 12

// Levels, and the thresholds they are compared with. The audio thread may read a table often.
extern const kxParameterTypedB level;  // up to 0 dB
extern const kxParameterTypedB levelTo6dB;
extern const kxParameterTypedB levelTo12dB;
extern const kxParameterInterpolated<kxParameterTypedB> levelTable;
extern const kxParameterInterpolated<kxParameterTypedB> levelTo12dBTable;
extern const kxParameterTypeCutBoost outputGain;  // -20 to 20 dB
extern const kxParameterTypeFloat toneGain;       // -12 to 12 dB
extern const kxParameterTypeFloat ceiling;        // -20 to 0 dB of full scale
extern const kxParameterTypeFloat threshold;      // -40 to 0 dB
extern const kxParameterTypeFloat deepThreshold;  // -60 to 0 dB

// Filters
extern const kxParameterTypeExp frequency;        // 20 Hz to 20 kHz
extern const kxParameterTypeExp lowFrequency;     // 20 Hz to 1 kHz
extern const kxParameterTypeExp midFrequency;     // 40 Hz to 16 kHz
extern const kxParameterTypeExp highFrequency;    // 1 to 20 kHz
extern const kxParameterTypeExp trebleFrequency;  // 2 to 20 kHz
extern const kxParameterTypeExp lowCut;           // 10 Hz to 1 kHz
extern const kxParameterTypeExp highCut;          // 200 Hz to 20 kHz
extern const kxParameterTypeQ q;
extern const kxParameterInterpolated<kxParameterTypeExp> lowFrequencyTable;
extern const kxParameterInterpolated<kxParameterTypeExp> highFrequencyTable;

// Effects
extern const kxParameterTypeExp shortTime;        // 10 us to 100 ms
extern const kxParameterTypeExp longTime;         // 10 ms to 10 s
extern const kxParameterTypeLfoRate lfoRate;      // 0.01 to 10 Hz
extern const kxParameterTypeFloat wobbleRate;     // 0.1 to 4 Hz
extern const kxParameterTypeFloat angle;          // -180 to 180 degrees
extern const kxParameterTypeSquared chorusDelay;  // up to 24 ms
extern const kxParameterTypeSquared cloudSize;    // 2 to 120 ms
extern const kxParameterTypeOff123 room;          // "Off" to 15
extern const kxParameterTypeDelayRatio delayRatio;
extern const kxParameterTypeString outIn;

// Modulators of instruments
extern const kxParameterTypeString triggerMode;
extern const kxParameterTypeString lfoShape;
extern const kxParameterTypeString repeatCount;
extern const kxParameterTypeString timeMode;
extern const kxParameterTypeString polarity;
extern const kxParameterTypePreset pattern;    // "A" to "H", and the user's own
extern const kxParameterTypePreset stepShape;  // the same places, named after their shapes
extern const kxParameterTypeString stepPattern;
extern const NumberListType noteValueLongFirst;   // "8/4" to "1/64"
extern const NumberListType noteValueShortFirst;  // "1/64" to "8/4"
extern const kxParameterTypeString syncMode;
extern const kxParameterTypeString noChoice;
extern const kxParameterTypeLfoRate fastLfoRate;  // 0.01 to 60 Hz
extern const kxParameterTypeLFORateMod lfoRateModulation;
extern const kxParameterTypeLFORateMod steppedLfoRateModulation;
extern const kxParameterTypeExp fallingTime;  // 50 s down to 10 ms
extern const kxParameterTypeTorvelLFOFade lfoFade;

}  // namespace SharedTypes
}  // namespace Zel::H3M
