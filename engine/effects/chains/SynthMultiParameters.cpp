#include "engine/effects/chains/SynthMultiParameters.h"

#include "engine/blocks/modulators/SongTime.h"
#include "engine/effects/chains/FeedbackSetups.h"
#include "engine/effects/common/kxParameterTypeDelayTime.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/util/Numbers.h"

namespace Zel::H3M {

namespace {

// A slow LFO, in millihertz.
class kxParameterTypeSMLFORate final : public kxParameterTypeExp {
public:
    kxParameterTypeSMLFORate() : kxParameterTypeExp(10.0f, 5000.0f, "mHz", "%.0f") {}
    ShortText formatValue(float x) const override {
        return isInHertz(x) ? formatFixed(toPlain(x) * 0.001f, 2) : kxParameterTypeExp::formatValue(x);
    }
    ShortText formatUnit(float x) const override { return isInHertz(x) ? "Hz" : "mHz"; }

private:
    bool isInHertz(float x) const { return toPlain(x) >= 1000.0f; }
};

// The level that a limiter holds; at the top there is none.
class kxParameterTypeLimThresh final : public kxParameterTypeFloat {
public:
    constexpr kxParameterTypeLimThresh() : kxParameterTypeFloat(-12.0f, 12.0f, "%.1f", "dB") {}
    ShortText formatValue(float x) const override {
        return isOff(x) ? "Off" : kxParameterTypeFloat::formatValue(x);
    }
    ShortText formatUnit(float x) const override {
        return isOff(x) ? "" : kxParameterTypeFloat::formatUnit(x);
    }
    float parseText(std::string_view text, float current) const override {
        return text.starts_with("Off") ? 1.0f : kxParameterTypeFloat::parseText(text, current);
    }
    float toPlain(float x) const override { return isOff(x) ? 100.0f : x / 0.99f * 24.0f - 12.0f; }
    float toNormalised(float plain) const override {
        return 0.9899f * kxParameterTypeFloat::toNormalised(clampPlain(plain));
    }

private:
    static bool isOff(float x) { return x >= 0.99f; }
};

const kxParameterTypeString distortionType{
    "Amp Classic|Amp Heavy|Tubes|Transformer|Vinyl|Speaker|Diodes|Synth|Digital"};
const kxParameterTypeExp splitType{5.0f, 20000.0f, "Hz", "%.0f"};
const kxParameterTypeExp smoothType{1000.0f, 20000.0f, "Hz", "%.0f"};
const kxParameterTypeString firstModeType{"Flutter|Wow|Tremolo|Auto-Pan"};
const kxParameterTypeFloat flutterRateType{0.5f, 20.0f, "%.2f", "Hz"};
const kxParameterTypeString secondModeType{"Chorus|Multi-Chorus|Phaser|Flanger"};

const kxParameterTypeString intervalType{"Oct High|Oct Low|Minor|Minor Low|Major|Major Low|Fifth|Fifth Low"};
const kxParameterTypeString pitchModeType{"Notes|Bass|Perc|Chords|Textures"};
const kxParameterTypeString pitchTargetType{"Reverb|Del & Rev"};

const kxParameterTypeString tapModeType{"Single|Dual|Cross"};
const kxParameterTypeDelayTime timeType;
const kxParameterTypeFloat spreadType{0.0f, 50.0f, "%.0f", "ms"};
const kxParameterTypeFloat feedbackType{0.0f, 150.0f, "%.0f", "%"};
const kxParameterTypeExp resonanceType{100.0f, 10000.0f, "Hz"};
const kxParameterTypeSMLFORate slowRateType;

const kxParameterTypeString spaceType{"Dense|Gritty|Loose|Roomy|Boxy|Cramped|Tiny|Nano"};
const kxParameterTypeSquared preDelayType{0.0f, 250.0f, "%.0f", "ms"};

const kxParameterTypeExp lowCutType{20.0f, 6000.0f, "Hz"};

const kxParameterTypeExp attackType{0.01f, 20.0f, "ms", "%.2f"};
const kxParameterTypeExp releaseType{100.0f, 2500.0f, "ms", "%.0f"};
const kxParameterTypeString routingType{"Mix|Sidechain|Del+Rev"};

const kxParameterTypeString eqModeType{
    "MANUAL|Amp Bass 1|Amp Bass 2|Amp Guitar 1|Amp Guitar 2|Dance Mix|Earbuds New|Earbuds Old|Boom Box 1|"
    "Boom Box 2|Gramophone 1|Gramophone 2|Headphones 1|Headphones 2|Into The Pale|Low & Soft|Megaphone 1|"
    "Megaphone 2|Phone Handset|Phone Mobile|Radio Transistor 1|Radio Transistor 2|Radio Tube 1|Radio Tube 2|"
    "Speaker Old 1|Speaker Old 2|Speaker Old 3|Studio Large|Studio Medium|Studio Old|Studio Small|"
    "Studio Tiny"};
const kxParameterTypeCutBoost equaliserGainType{15.0f};

const kxParameterTypeLimThresh limiterType;

constexpr float absent = -1.0f;

struct Row {
    SynthMultiParameters::Id id;
    const char* key;
    const char* name;
    const kxParameterType* type;
    float first, second;  // defaults of the two versions
};
using enum SynthMultiParameters::Id;

// clang-format off
constexpr Row rows[] = {
    {DriveOn, "DriveOn", "Dist On", &SharedTypes::onOff, 0.0f, 0.0f},
    {DistModel, "DistModel", "Dist Model", &distortionType, 0.0f, 0.0f},
    {DistMasterDrive, "DistMasterDrive", "Dist Depth", &SharedTypes::percent, 0.5f, 0.5f},
    {DistMix, "DistMix", "Dist Mix", &SharedTypes::percent, 1.0f, 1.0f},
    {DistSplitHP, "DistSplitHP", "Dist In HP", &splitType, 0.0f, 0.0f},
    {DistSplitLP, "DistSplitLP", "Dist In LP", &splitType, 1.0f, 1.0f},
    {DistSmooth, "DistSmooth", "Dist Smooth", &smoothType, 1.0f, 1.0f},
    {Mod1On, "Mod1On", "Mod 1 On", &SharedTypes::onOff, 0.0f, 0.0f},
    {Mod1Mode, "Mod1Mode", "Mod 1 Mode", &firstModeType, 0.0f, 0.0f},
    {Mod1Rate, "Mod1Rate", "Mod 1 Rate", &flutterRateType, 0.5f, 0.5f},
    {Mod1Drift, "Mod1Drift", "Mod 1 Drift", &SharedTypes::percent, 0.5f, 0.5f},
    {Mod1Stereo, "Mod1Stereo", "Mod 1 Stereo", &SharedTypes::percent, 0.0f, 0.0f},
    {Mod1Depth, "Mod1Depth", "Mod 1 Depth", &SharedTypes::percent, 0.5f, 0.5f},
    {Mod2On, "Mod2On", "Mod 2 On", &SharedTypes::onOff, 0.0f, 0.0f},
    {Mod2Mode, "Mod2Mode", "Mod 2 Mode", &secondModeType, 0.0f, 0.0f},
    {Mod2Rate, "Mod2Rate", "Mod 2 Rate", &SharedTypes::lfoRate, 0.5f, 0.5f},
    {Mod2Mix, "Mod2Mix", "Mod 2 Mix", &SharedTypes::percent, 0.5f, 0.5f},
    {Mod2Stereo, "Mod2Stereo", "Mod 2 Stereo", &SharedTypes::percent, 0.0f, 0.0f},
    {Mod2Fdbk, "Mod2Fdbk", "Mod 2 Fdbk", &SharedTypes::percent, 0.0f, 0.0f},
    {Mod2Depth, "Mod2Depth", "Mod 2 Depth", &SharedTypes::percent, 0.5f, 0.5f},
    {PitchOn, "PitchOn", "Pitch On", &SharedTypes::onOff, 1.0f, 0.0f},
    {PitchInterval, "PitchInterval", "Pitch Interval", &intervalType, 0.0f, 0.0f},
    {PitchMode, "PitchMode", "Pitch Mode", &pitchModeType, 0.0f, 0.0f},
    {PitchDepth, "PitchDepth", "Pitch Depth", &SharedTypes::percent, 0.15f, 0.15f},
    {PitchPosition, "PitchPosition", "Pitch Target", &pitchTargetType, 0.0f, 0.0f},
    {DelOn, "DelOn", "Delay On", &SharedTypes::onOff, 1.0f, 0.0f},
    {TapMode, "TapMode", "Del Tap Mode", &tapModeType, 0.0f, 0.0f},
    {Sync, "Sync", "Del Sync", &SharedTypes::onOff, 0.0f, 0.0f},
    {Time, "Time", "Del Time", &timeType, 0.44f, 0.44f},
    {Time2, "Time2", "Del Time 2", &timeType, 0.0f, 0.0f},
    {TapWidth, "TapWidth", "Del Tap Width", &SharedTypes::percent, 1.0f, 1.0f},
    {Feedback, "Feedback", "Del Feedback", &feedbackType, 0.4f, 0.4f},
    {FdbkSetup, "FdbkSetup", "Fdbk Setup", &feedbackSetupType, 0.0f, 0.0f},
    {FdbkResetOn, "FdbkResetOn", "Fdbk Auto-Clear", &SharedTypes::onOff, 0.0f, 0.0f},
    {FdbkResetThresh, "FdbkResetThresh", "Fdbk Clear-Thresh", &SharedTypes::percent, 0.5f, 0.5f},
    {RevOn, "RevOn", "Reverb On", &SharedTypes::onOff, 1.0f, 0.0f},
    {SpaceMode, "SpaceMode", "Reverb Mode", &spaceType, 0.0f, 0.0f},
    {SpaceTime, "SpaceTime", "Reverb Time", &SharedTypes::percent, 0.6f, 0.6f},
    {SpaceDamp, "SpaceDamp", "Reverb Damp", &SharedTypes::biPercent, 0.5f, 0.5f},
    {SpacePreDel, "SpacePreDel", "Reverb Pre-Del", &preDelayType, 0.0f, 0.0f},
    {EnvFdbkOn, "EnvFdbkOn", "Env Fdbk On", &SharedTypes::onOff, 1.0f, 0.0f},
    {EnvFdbk, "EnvFdbk", "Env Fdbk Depth", &SharedTypes::biPercent, 0.5f, 0.5f},
    {EnvMixOn, "EnvMixOn", "Env Mix On", &SharedTypes::onOff, 1.0f, 1.0f},
    {EnvMix, "EnvMix", "Env Mix Depth", &SharedTypes::biPercent, 0.5f, 0.5f},
    {WetEQOn, "WetEQOn", "Del/Rev EQ On", &SharedTypes::onOff, 1.0f, 0.0f},
    {Low, "Low", "Del/Rev EQ Low", &SharedTypes::toneGain, 0.5f, 0.5f},
    {High, "High", "Del/Rev EQ High", &SharedTypes::toneGain, 0.5f, 0.5f},
    {HP, "HP", "Del/Rev High Pass", &lowCutType, 0.0f, 0.0f},
    {LP, "LP", "Del/Rev Low Pass", &SharedTypes::highCut, 1.0f, 1.0f},
    {Balance, "Balance", "Del/Rev Balance", &SharedTypes::pan, 0.5f, 0.5f},
    {Width, "Width", "Del/Rev Width", &SharedTypes::percent, 1.0f, 1.0f},
    {CompOn, "CompOn", "Comp On", &SharedTypes::onOff, 1.0f, 0.0f},
    {CompAttack, "CompAttack", "Comp Attack", &attackType, 0.3f, 0.3f},
    {CompRelease, "CompRelease", "Comp Release", &releaseType, 0.5f, 0.5f},
    {CompDepth, "CompDepth", "Comp Depth", &SharedTypes::percent, 0.6f, 0.5f},
    {CompMakeUp, "CompMakeUp", "Comp Make-Up", &equaliserGainType, absent, 0.5f},
    {CompRouting, "CompRouting", "Comp Routing", &routingType, 0.0f, 0.0f},
    {DelOutMix, "DelOutMix", "Delay", &SharedTypes::percent, 0.3f, 0.3f},
    {RevOutMix, "RevOutMix", "Reverb", &SharedTypes::percent, 0.2f, 0.2f},
    {CombinedMix, "CombinedMix", "Mix", &SharedTypes::percent, 0.5f, 0.5f},
    {EQOn, "EQOn", "EQ On", &SharedTypes::onOff, 0.0f, 0.0f},
    {EQMode, "EQMode", "EQ Mode", &eqModeType, 0.0f, 0.0f},
    {EQDepth, "EQDepth", "EQ Depth", &SharedTypes::percent, 1.0f, 1.0f},
    {EQLowGain, "EQLowGain", "Low Gain", &equaliserGainType, 0.5f, 0.5f},
    {EQLowFreq, "EQLowFreq", "Low Freq", &SharedTypes::lowFrequency, 0.5f, 0.5f},
    {EQMidGain, "EQMidGain", "Mid Gain", &equaliserGainType, 0.5f, 0.5f},
    {EQMidFreq, "EQMidFreq", "Mid Freq", &SharedTypes::midFrequency, 0.5f, 0.5f},
    {EQMidQ, "EQMidQ", "Mid Q", &SharedTypes::q, 0.5f, 0.5f},
    {EQHiMidGain, "EQHiMidGain", "High Mid Gain", &equaliserGainType, absent, 0.5f},
    {EQHiMidFreq, "EQHiMidFreq", "High Mid Freq", &SharedTypes::midFrequency, absent, 0.5f},
    {EQHiMidQ, "EQHiMidQ", "High Mid Q", &SharedTypes::q, absent, 0.5f},
    {EQHighGain, "EQHighGain", "High Gain", &equaliserGainType, 0.5f, 0.5f},
    {EQHighFreq, "EQHighFreq", "High Freq", &SharedTypes::trebleFrequency, 0.5f, 0.5f},
    {EQLowCut, "EQLowCut", "Low Cut", &SharedTypes::lowCut, absent, 0.0f},
    {EQHighCut, "EQHighCut", "High Cut", &SharedTypes::highCut, absent, 1.0f},
    {OutWidth, "OutWidth", "Out Width", &SharedTypes::percent, 1.0f, 1.0f},
    {OutGain, "OutGain", "Out Gain", &SharedTypes::levelTo6dB, 0.707f, 0.707f},
    {OutLimit, "OutLimit", "Out Limiter", &limiterType, 1.0f, 1.0f},
    {OTT01, "OTT01", "-", &SharedTypes::noChoice, absent, 0.0f},
    {OTT02, "OTT02", "-", &SharedTypes::noChoice, absent, 1.0f},
    {OTT03, "OTT03", "-", &SharedTypes::noChoice, absent, 0.5f},
    {OTT04, "OTT04", "-", &SharedTypes::noChoice, absent, 0.5f},
    {OTT05, "OTT05", "-", &SharedTypes::noChoice, absent, 0.5f},
    {OTT06, "OTT06", "-", &SharedTypes::noChoice, absent, 0.5f},
    {OTT07, "OTT07", "-", &SharedTypes::noChoice, absent, 0.5f},
    {OTT08, "OTT08", "-", &SharedTypes::noChoice, absent, 0.5f},
    {OTT09, "OTT09", "-", &SharedTypes::noChoice, absent, 0.5f},
    {OTT10, "OTT10", "-", &SharedTypes::noChoice, absent, 0.5f},
    {FdbkHP, "FdbkHP", "Fdbk HP", &lowCutType, 0.0f, 0.0f},
    {FdbkLP, "FdbkLP", "Fdbk LP", &SharedTypes::highCut, 1.0f, 1.0f},
    {FdbkFilterReso, "FdbkFilterReso", "Fdbk Reso", &SharedTypes::percent, 0.0f, 0.0f},
    {FdbkResoFreq, "FdbkResoFreq", "Fdbk Reso Freq", &resonanceType, 0.5f, 0.5f},
    {FdbkLFO, "FdbkLFO", "Fdbk LFO", &SharedTypes::percent, 0.0f, 0.0f},
    {FdbkLFORate, "FdbkLFORate", "Fdbk LFO Rate", &slowRateType, 0.5f, 0.5f},
    {FdbkDist, "FdbkDist", "Fdbk Distort", &SharedTypes::percent, 0.0f, 0.0f},
    {FdbkComp, "FdbkComp", "Fdbk Limit", &SharedTypes::percent, 0.0f, 0.0f},
};
// clang-format on

const kxParameterInfo& infoOf(SynthMultiParameters::Id id) {
    return SynthMultiParameters::first.getTable()[id];
}

}  // namespace

const SynthMultiParameters SynthMultiParameters::first{First};
const SynthMultiParameters SynthMultiParameters::second{Second};

const kxParameterInfo SynthMultiParameters::wowRate = variant(infoOf(Mod1Rate), &SharedTypes::wobbleRate);
const kxParameterInfo SynthMultiParameters::tremoloRate = variant(infoOf(Mod1Rate), &SharedTypes::lfoRate);
const kxParameterInfo SynthMultiParameters::syncedTime = variant(infoOf(Time), &echoLengths.type);
const kxParameterInfo SynthMultiParameters::syncedTime2 = variant(infoOf(Time2), &echoLengths.type);
const kxParameterInfo SynthMultiParameters::spread = variant(infoOf(Time2), &spreadType);

SynthMultiParameters::SynthMultiParameters(Version version) {
    for (const Row& row : rows) {
        const float defaultValue = version == First ? row.first : row.second;
        indices[row.id] = defaultValue == absent ? -1 : size;
        if (defaultValue == absent) continue;
        const auto index = size_t(size++);
        ids[index] = row.id;
        infos[index] = {int32_t(index), row.key, 0, defaultValue, row.name, row.type};
        if (version == Second && row.id == FdbkSetup) infos[index].name = "FdbkSetup";
        idleInfos[index] = variant(infos[index], &SharedTypes::noChoice);
    }
}

float SynthMultiParameters::toPlain(Id id, float x) {
    return rows[id].type->toPlain(x);
}

int32_t SynthMultiParameters::toStep(Id id, float x) {
    return rows[id].type->toStep(x);
}

}  // namespace Zel::H3M
