#include "engine/parameters/SharedTypes.h"

#include "engine/parameters/NoteValues.h"

namespace Zel::H3M::SharedTypes {

constinit const kxParameterTypePercent percent;

const kxParameterTypeExp lowFrequency{20, 1000, "Hz"};
const kxParameterTypeExp highFrequency{1000, 20000, "Hz"};
const kxParameterInterpolated<kxParameterTypeExp> lowFrequencyTable{20, 1000, "Hz"};
const kxParameterInterpolated<kxParameterTypeExp> highFrequencyTable{1000, 20000, "Hz"};
const kxParameterInterpolated<kxParameterTypedB> level{0};
const kxParameterInterpolated<kxParameterTypedB> boostedLevel{12};
const kxParameterTypeLfoRate lfoRate{0.01f, 10};
const kxParameterTypeDelayRatio delayRatio;
const kxParameterTypeString outIn{"Out|In"};

const kxParameterTypeString triggerMode{"Free|Beat-Sync|First Note|Note"};
const kxParameterTypeString lfoShape{"Sine|Triangle|Square|Ramp Up|Ramp Down"};
const kxParameterTypeString repeatCount{"Off|2|3|4|5|6|7|8|9|10|11|12|13|14|15|16|17|18|19|20|Held|Inf"};
const kxParameterTypeString timeMode{"Time|Sync|Beat-Sync|Note"};
const kxParameterTypeString polarity{"Bipolar|Up|Down"};
const kxParameterTypeString pattern{
    "Custom|A|B|C|D|E|F|G|H|User A|User B|User C|User D|User E|User F|User G|User H"};
const kxParameterTypeString stepShape{
    "Custom|Triangle|Square|Sine|Pump|Ramp Up|Ramp Down|Pulse Up|Pulse Down|User A|User B|User C|"
    "User D|User E|User F|User G|User H"};
const kxParameterTypeString stepPattern{
    "ZERO|CNST Hi|CNST Lo|UP Hi|UP Lo|UP Full|DOWN Hi|DOWN Lo|DOWN Full|S1 Hi|S1 Lo|S1 Full|"
    "S2 Hi|S2 Lo|S2 Full|S3 Hi|S3 Lo|S3 Full|S4 Hi|S4 Lo|S4 Full|PULS Hi|PLS Hi Fl|PULS Lo|"
    "PLS Lo Fl|PLS2 Hi|PLS2 Hi Fl|PLS2 Lo|PLS2 Lo Fl"};
const kxParameterTypeString noteValueLongFirst{longNotesFirst};
const kxParameterTypeString noteValueShortFirst{
    "1/64|1/32T|1/64D|1/32|1/16T|1/32D|1/16|1/8T|1/16D|1/8|1/4T|1/8D|1/4|1/2T|1/4D|2/4|5/8|3/4|"
    "7/8|4/4|5/4|6/4|8/4"};
const kxParameterTypeString syncMode{"Off|Tempo|Beat"};
const kxParameterTypeString noChoice{"-"};
const kxParameterTypeLfoRate fastLfoRate{0.01f, 60};
const kxParameterTypeLFORateMod lfoRateModulation{true};
const kxParameterTypeLFORateMod steppedLfoRateModulation{false};
const kxParameterTypeExp fallingTime{50000, 10, "", "%.0f ms"};
const kxParameterTypeTorvelLFOFade lfoFade;

}  // namespace Zel::H3M::SharedTypes
