/*
 * Builds the table that gives each piano parameter its key, label and value type, so that a stored
 * value from 0 to 1 can be shown in musical units. The table points at type objects that live as
 * long as the program, some defined here and some shared with other code. Two further rows are
 * variants of table rows with another type, made from the finished table. The piano voice applies
 * its own curves to the raw values and converts only the bell tuning through its type here.
 */
#include "engine/instruments/classic/piano/PianoParameters.h"

#include "engine/blocks/modulators/SongTime.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/parameters/kxParameterTypeWorded.h"
#include "engine/util/Numbers.h"

namespace Zel::H3M::Piano {

namespace {

// Splits the range at the middle: 0 reads 100% Hard, 0.5 reads 0% Hard and 0.75 reads 50% Soft.
// Voice::Hammer::start turns the value round, so a low value gives the harder strike.
class kxParameterAttack final : public kxParameterTypeWorded {
public:
    constexpr kxParameterAttack() : kxParameterTypeWorded(0.0f, 100.0f) {}
    ShortText formatValue(float x) const override {
        return x > 0.5f ? formatNumber("%.0f%% Soft", (x - 0.5f) * 200.0f)
                        : formatNumber("%.0f%% Hard", 100.0f - 200.0f * x);
    }
};

// Tells which pickup prevails and by how much: 0.25 reads 50% El-Sta. and 0.75 reads 50% El-Mag.
// Below 0.02 and from 0.99 up, the name stands without a number.
class kxParameterPUMix final : public kxParameterTypeWorded {
public:
    constexpr kxParameterPUMix() : kxParameterTypeWorded(0.0f, 100.0f) {}
    ShortText formatValue(float x) const override {
        if (x < 0.02f) return "El-Static";
        if (x < 0.5f) return formatNumber("%.0f%% El-Sta.", 100.0f - 200.0f * x);
        if (x < 0.99f) return formatNumber("%.0f%% El-Mag.", (x - 0.5f) * 200.0f);
        return "El-Magnetic";
    }
};

using SharedTypes::biPercent;
using SharedTypes::levelTo6dB;
using SharedTypes::onOff;
using SharedTypes::percent;
const kxParameterAttack attackType;
const kxParameterPUMix pickupMixType;
const kxParameterTypeFloat heightType{0.0f, 5.0f, "%.1f", "mm"};
const kxParameterTypeFloat distanceType{0.1f, 10.0f, "%.1f", "mm"};
const kxParameterTypeSec decayType{0.1f, 20.0f};
const kxParameterTypeSec peakLengthType{0.003f, 0.05f};
const kxParameterTypeSec releaseType{0.1f, 5.0f};
const kxParameterTypeSec bellDecayType{0.1f, 7.0f};
const kxParameterTypeSec noiseDecayType{0.1f, 3.0f};
// Voice::Bell::start calls toPlain on this type, so a changed range retunes the bell as well as
// the display.
const kxParameterTypeInt bellTuneType{0, 60, "%d", "semi"};
const kxParameterTypeInt noiseAttackType{1, 50, "%d", "ms"};
const kxParameterTypeExp noiseFrequencyType{200.0f, 16000.0f, "Hz"};
const kxParameterTypeInt polyphonyType{1, 16, "%d", "Voices"};
// Has 16 steps like polyphonyType, but they spread wider: the twelfth is 20 voices here and 12
// there. The entries must match extendedVoiceCounts in number and order, or the display and the
// voice count part ways.
const kxParameterTypeString extendedPolyphonyType{
    "1 Voice|2 Voices|3 Voices|4 Voices|5 Voices|6 Voices|8 Voices|10 Voices|12 Voices|14 Voices|16 Voices|"
    "20 Voices|25 Voices|30 Voices|35 Voices|40 Voices"};
// On comes first because the parameter holds the bypass, while its label names the effect.
const kxParameterTypeString bypassType{"On|Off"};
const kxParameterTypeExp tremoloRateType{0.25f, 13.0f, "Hz", "%.2f"};
const kxParameterTypeString tremoloModeType{"Trem|Pan"};

}  // namespace

// Rows stand in the order of the enum, because lookups such as parameters[BellTune] go by
// position. A row out of place would hand the voice the type of another parameter.
const kxParameterInfo parameters[parameterCount] = {
    {PickupType, "PickupType", 0, 0.0f, "Pickup Type", &pickupMixType},
    {PickupHeight, "PickupHeight", 0, 1.0f, "Pickup Height", &heightType},
    {PickupDistance, "PickupDistance", 0, 0.5f, "Pickup Distance", &distanceType},
    {PickupClip, "PickupClip", 0, 0.0f, "Pickup Clip", &percent},
    {PickupKeytrack, "PickupKeytrack", 0, 0.5f, "Pickup Keytrack", &percent},
    {Decay, "Decay", 1, 0.5f, "Decay", &decayType},
    {DecayKeytrack, "DecayKeytrack", 1, 0.5f, "Dec Keytrack", &percent},
    {Attack, "Attack", 1, 0.5f, "Attack", &attackType},
    {AttackMode, "AttackMode", 1, 0.1f, "Peak Length", &peakLengthType, "P"},
    {Release, "Release", 1, 0.1f, "Release", &releaseType},
    {BellOn, "BellOn", 2, 1.0f, "Bell On", &onOff},
    {BellTune, "BellTune", 2, 0.5f, "Bell Tune", &bellTuneType},
    {BellKey2Tune, "BellKey2Tune", 2, 1.0f, "Tune Keytrack", &percent},
    {BellDecay, "BellDecay", 2, 0.2f, "Bell Decay", &bellDecayType},
    {BellMix, "BellMix", 2, 0.0f, "Bell Volume", &levelTo6dB},
    {BellPUMix, "BellPUMix", 2, 0.0f, "Bell Dry/PU", &biPercent},
    {BellKeytrack, "BellKeytrack", 2, 0.5f, "Bell Keytrack", &biPercent},
    {NoiseOn, "NoiseOn", 3, 1.0f, "Noise On", &onOff},
    {NoiseAttack, "NoiseAttack", 3, 1.0f, "Noise Attack", &noiseAttackType},
    {NoiseDecay, "NoiseDecay", 3, 0.5f, "Noise Decay", &noiseDecayType},
    {NoiseFreq, "NoiseFreq", 3, 0.8f, "Noise Frequency", &noiseFrequencyType},
    {NoiseRand, "NoiseRand", 3, 0.0f, "Noise Random", &percent},
    {NoiseFreqKeytrack, "NoiseFreqKeytrack", 3, 0.5f, "Noise Keytrack", &percent},
    {NoiseMix, "NoiseMix", 3, 0.0f, "Noise Mix", &levelTo6dB},
    {Polyphony, "Polyphony", 4, 0.75f, "Polyphony", &polyphonyType},
    {VeloToLevel, "VeloToLevel", 4, 0.3f, "Velo Level", &percent},
    {VeloToCharacter, "VeloToCharacter", 4, 1.0f, "Velo Tone", &percent},
    {AttackVelo, "AttackVelo", 4, 0.0f, "Velo Attack", &percent},
    {MasterLevel, "MasterLevel", 4, 0.71f, "Global Level", &levelTo6dB},
    {TremoloBypass, "TremoloBypass", 5, 1.0f, "Tremolo", &bypassType},
    {TremoloDepth, "TremoloDepth", 5, 0.0f, "Tremolo Depth", &percent},
    {TremoloSync, "TremoloSync", 5, 1.0f, "Tremolo Sync", &onOff},
    {TremoloRate, "TremoloRate", 5, 0.78f, "Tremolo Rate", &tremoloRateType},
    {TremoloMode, "TremoloMode", 5, 1.0f, "Tremolo Mode", &tremoloModeType},
};
// Has to stay below the table: objects of one source file are initialised from top to bottom, and
// variant is given a finished row.
const kxParameterInfo extendedPolyphonyRow = variant(parameters[Polyphony], &extendedPolyphonyType);
const kxParameterInfo syncedTremoloRateRow = variant(parameters[TremoloRate], &lfoDivisions.type);

}  // namespace Zel::H3M::Piano
