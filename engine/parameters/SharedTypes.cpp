#include "engine/parameters/SharedTypes.h"

#include <algorithm>

#include "engine/parameters/NoteValues.h"

namespace Zel::H3M {

float kxParameterTypePreset::parseText(std::string_view text, float current) const {
    const std::span<const std::string_view> names = other.getStrings();
    const auto place = std::ranges::find(names, text);
    return place != names.end() ? fromStep(int32_t(place - names.begin()))
                                : kxParameterTypeString::parseText(text, current);
}

}  // namespace Zel::H3M

namespace Zel::H3M::SharedTypes {

constinit const kxParameterTypeOnOff onOff;
constinit const kxParameterTypePercent percent;
constinit const kxParameterTypeFloat doublePercent{0, 200, "%.0f", "%"};
constinit const kxParameterTypeBiPercent biPercent;
constinit const kxParameterTypePan pan;
constinit const kxParameterTypeNote note;
constinit const kxParameterTypeInt bendRange{0, 12};
constinit const kxParameterTypeFloat semitones{-12, 12, "%+.2f", "semi"};

constinit const kxParameterTypedB level;
constinit const kxParameterTypedB levelTo6dB{6};
constinit const kxParameterTypedB levelTo12dB{12};
const kxParameterInterpolated<kxParameterTypedB> levelTable;
const kxParameterInterpolated<kxParameterTypedB> levelTo12dBTable{12};
constinit const kxParameterTypeCutBoost outputGain{20};
constinit const kxParameterTypeFloat toneGain{-12, 12, "%.1f", "dB"};
constinit const kxParameterTypeFloat ceiling{-20, 0, "%.1f", "dB FS"};
constinit const kxParameterTypeFloat threshold{-40, 0, "%.1f", "dB"};
constinit const kxParameterTypeFloat deepThreshold{-60, 0, "%.1f", "dB"};

const kxParameterTypeExp frequency{20, 20000, "Hz"};
const kxParameterTypeExp lowFrequency{20, 1000, "Hz"};
const kxParameterTypeExp midFrequency{40, 16000, "Hz"};
const kxParameterTypeExp highFrequency{1000, 20000, "Hz"};
const kxParameterTypeExp trebleFrequency{2000, 20000, "Hz"};
const kxParameterTypeExp lowCut{10, 1000, "Hz"};
const kxParameterTypeExp highCut{200, 20000, "Hz"};
constinit const kxParameterTypeQ q;
const kxParameterInterpolated<kxParameterTypeExp> lowFrequencyTable{20, 1000, "Hz"};
const kxParameterInterpolated<kxParameterTypeExp> highFrequencyTable{1000, 20000, "Hz"};

const kxParameterTypeExp shortTime{1e-5f, 0.1f, "s"};
const kxParameterTypeExp longTime{0.01f, 10, "s"};
constinit const kxParameterTypeLfoRate lfoRate{0.01f, 10};
constinit const kxParameterTypeFloat wobbleRate{0.1f, 4, "%.2f", "Hz"};
constinit const kxParameterTypeFloat angle{-180, 180, "%+.0f", "deg"};
constinit const kxParameterTypeSquared chorusDelay{0, 24, "%.2f", "ms"};
constinit const kxParameterTypeSquared cloudSize{2, 120, "%.0f", "ms"};
constinit const kxParameterTypeOff123 room{"Off", 0, 15};
constinit const kxParameterTypeDelayRatio delayRatio;
const kxParameterTypeString outIn{"Out|In"};

const kxParameterTypeString triggerMode{"Free|Beat-Sync|First Note|Note"};
const kxParameterTypeString lfoShape{"Sine|Triangle|Square|Ramp Up|Ramp Down"};
const kxParameterTypeString repeatCount{"Off|2|3|4|5|6|7|8|9|10|11|12|13|14|15|16|17|18|19|20|Held|Inf"};
const kxParameterTypeString timeMode{"Time|Sync|Beat-Sync|Note"};
const kxParameterTypeString polarity{"Bipolar|Up|Down"};
const kxParameterTypePreset pattern{
    "Custom|A|B|C|D|E|F|G|H|User A|User B|User C|User D|User E|User F|User G|User H", stepShape};
const kxParameterTypePreset stepShape{
    "Custom|Triangle|Square|Sine|Pump|Ramp Up|Ramp Down|Pulse Up|Pulse Down|User A|User B|User C|"
    "User D|User E|User F|User G|User H",
    pattern};
const kxParameterTypeString stepPattern{
    "ZERO|CNST Hi|CNST Lo|UP Hi|UP Lo|UP Full|DOWN Hi|DOWN Lo|DOWN Full|S1 Hi|S1 Lo|S1 Full|"
    "S2 Hi|S2 Lo|S2 Full|S3 Hi|S3 Lo|S3 Full|S4 Hi|S4 Lo|S4 Full|PULS Hi|PLS Hi Fl|PULS Lo|"
    "PLS Lo Fl|PLS2 Hi|PLS2 Hi Fl|PLS2 Lo|PLS2 Lo Fl"};
const NumberListType noteValueLongFirst{longNotesFirst, beatsOfNote};
const NumberListType noteValueShortFirst{
    "1/64|1/32T|1/64D|1/32|1/16T|1/32D|1/16|1/8T|1/16D|1/8|1/4T|1/8D|1/4|1/2T|1/4D|2/4|5/8|3/4|"
    "7/8|4/4|5/4|6/4|8/4",
    beatsOfNote};
const kxParameterTypeString syncMode{"Off|Tempo|Beat"};
const kxParameterTypeString noChoice{"-"};
const kxParameterTypeLfoRate fastLfoRate{0.01f, 60};
const kxParameterTypeLFORateMod lfoRateModulation{true};
const kxParameterTypeLFORateMod steppedLfoRateModulation{false};
const kxParameterTypeExp fallingTime{50000, 10, "", "%.0f ms"};
const kxParameterTypeTorvelLFOFade lfoFade;

}  // namespace Zel::H3M::SharedTypes
