/*
 * Holds the fixed table of the synth's parameters and answers how a stored knob value is to be
 * read at the moment. A row pairs a Parameter index with a default from 0 to 1 and a pointer to a
 * type object, which turns the value into text, a plain number or a list step. Some rows get a
 * second type while a selector parameter stands on certain steps: currentRow reads the selector
 * through stepOf and picks the main row or its alternative. The stored value stays the same in
 * such a switch; its meaning changes.
 */
#include "engine/instruments/classic/analogue_poly/PolyParameters.h"

#include <algorithm>

#include "engine/parameters/EnvelopeTimeTypes.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/parameters/kxParameterTypeWorded.h"
#include "engine/util/Numbers.h"

namespace Zel::H3M::Poly {

namespace {

// From a first wave through saw and square to a narrow pulse.
class kxParameterTypeTorvelWave final : public kxParameterTypeWorded {
public:
    constexpr explicit kxParameterTypeTorvelWave(const char* firstWave)
        : kxParameterTypeWorded(0.0f, 300.0f, firstWave, "") {}
    // Rounds x to one of 301 steps, a hundred for each stretch between two waves. 0.334 gives step
    // 100, "Saw"; 0.5 gives 150, "50% Square"; 0.75 gives 225 and 50 - 25 / 2 = 38, "38% Pulse".
    // The width stops at 1%, as step 300 would come out as 0.
    ShortText formatValue(float x) const override {
        const auto step = int32_t(300.0f * x + 0.5f);
        if (step <= 0) return format;
        if (step <= 100) return step == 100 ? "Saw" : formatNumber("%d%% Saw", step);
        if (step <= 200) return step == 200 ? "Square" : formatNumber("%d%% Square", step - 100);
        return formatNumber("%d%% Pulse", std::max(50 - (step - 200) / 2, 1));
    }
};

using SharedTypes::bendRange;
using SharedTypes::biPercent;
using SharedTypes::levelTo12dB;
using SharedTypes::lfoFade;
using SharedTypes::onOff;
using SharedTypes::percent;
// The table holds the addresses of these objects, so they need static storage. Several ranges
// restate formulas in PolySettings.cpp, and both places must change together.
const kxParameterTypeWarpedExp timeType;
const kxParameterTypeTorvelWave triangleWaveType{"Tri"};
const kxParameterTypeTorvelWave noiseWaveType{"Noise"};
const kxParameterTypeInt phaseType{0, 360, "%d", "degrees"};
const kxParameterTypeBiSquared fineType{-12.0f, 12.0f, "%.2f", ""};
const kxParameterTypeFloat wideFineType{-70.0f, 70.0f, "%.2f", "semi"};
const kxParameterTypeSquared rateType{0.01f, 20.0f, "%.2f", "Hz"};
const kxParameterTypeFloat eqGainType{-48.0f, 48.0f, "%.f", "dB"};
const kxParameterTypeExp eqFrequencyType{25.0f, 10000.0f, "Hz", "%.0f"};
const kxParameterTypeFloat slopeType{0.0f, 24.0f, "%.0f", "dB/oct"};
const kxParameterTypeSquared startTimeType{0.0f, 5000.0f, "%.0f", "ms"};
// Steps 0 and 1 both play one voice; from 2 on, the step is the number of voices. The top of the
// knob means 4 voices here and 10 in the next list.
const kxParameterTypeString fourVoicesType{"Legato|Retrigger|2 Voices|3 Voices|4 Voices"};
const kxParameterTypeString tenVoicesType{
    "Legato|Retrigger|2 Voices|3 Voices|4 Voices|5 Voices|6 Voices|7 Voices|8 Voices|9 Voices|10 Voices"};
// Step 3, 8', is the untransposed one, and the settings shift by step - 3 octaves: 32' is -2, 2'
// is +2. Step 0 changes what the fine knob does.
const kxParameterTypeString osc1OctaveType{"Wide|32'|16'|8'|4'|2'"};
const kxParameterTypeString osc2OctaveType{"LFO|32'|16'|8'|4'|2'"};
const kxParameterTypeString offOnType{"Off|On"};
// The step is cast to Envelope3Target, so names and enumerators must keep the same order. The same
// holds for lfoShapeType with LfoShape and modSourceType with ModSource.
const kxParameterTypeString envelope3TargetType{
    "Off|Pitch|Osc 2 Pitch|LFO 1 Rate|LFO 2 Rate|Quad Detune|Osc 1 Shape|Osc 2 Shape|Osc 1 Level|Osc 2 Level|"
    "Ring Level"};
const kxParameterTypeString lfo1TargetType{"Off|Pitch|Filter|Level|Pan"};
const kxParameterTypeString syncType{syncedRates};
const kxParameterTypeString lfoShapeType{"Sine|Square|Saw Up|Saw Down|Pump|S & H|Drift"};
const kxParameterTypeString modTargetType{
    "Pitch|Osc 1 Shape|Osc 2 Shape|Osc 1 Pitch|Osc 2 Pitch|LPF|Quad Detune|Osc 2 EQ Freq|Osc 2 EQ Gain|"
    "Ring Level"};
const kxParameterTypeString modSourceType{"Filter Env|Amp Env|Osc 1|Osc 2"};
// readRouting decodes this list and the next with one enum, so the two must agree in order; they
// differ in the first destination alone.
const kxParameterTypeString velocityTargetType{"Amp|Cutoff|Osc 1 Shape|Osc 2 Shape|Osc 1 & 2 Shape"};
const kxParameterTypeString wheelTargetType{"LFO 1 Depth|Cutoff|Osc 1 Shape|Osc 2 Shape|Osc 1 & 2 Shape"};

}  // namespace

// Rows must stand in the order of the enum, because lookups go by position and the settings step
// from a row to its neighbours. The defaults are knob values: 0.334 for Osc1Shape is a plain saw,
// and 0.5 in a biPercent row is the middle, no modulation.
const kxParameterInfo parameters[parameterCount] = {
    {Polyphony, "Polyphony", 0, 1.0f, "Polyphony", &fourVoicesType},
    {GlideAll, "GlideAll", 0, 0.0f, "Glide All", &onOff},
    {PitchBendRange, "PitchBendRange", 0, 0.2f, "Bend Range", &bendRange},
    {Doubling, "Doubling", 0, 1.0f, "Doubling", &onOff},
    {DoublingDetune, "DoublingDetune", 0, 0.25f, "Doubling Detune", &percent},
    {GlideTime, "GlideTime", 0, 0.1f, "Glide Time", &timeType},
    {Osc1Range, "Osc1Range", 1, 0.6f, "Osc 1 Octave", &osc1OctaveType},
    {Osc1Fine, "Osc1Fine", 1, 0.5f, "Osc 1 Fine", &fineType},
    {Osc1Shape, "Osc1Shape", 1, 0.334f, "Osc 1 Shape", &triangleWaveType},
    {Osc1EnvShape, "Osc1EnvShape", 1, 0.5f, "Osc 1 F-Env to Shape", &biPercent},
    {Osc1Quad, "Osc1Quad", 1, 0.0f, "Osc 1 Quad", &offOnType},
    {Osc1QuadDetune, "Osc1QuadDetune", 1, 0.25f, "Quad Detune", &percent},
    {SubOscShape, "SubOscShape", 1, 0.334f, "Sub Osc Shape", &triangleWaveType},
    {Osc2Range, "Osc2Range", 1, 0.6f, "Osc 2 Octave", &osc2OctaveType},
    {Osc2Fine, "Osc2Fine", 1, 0.5f, "Osc 2 Fine", &fineType},
    {Osc2MicroDetune, "Osc2MicroDetune", 1, 0.25f, "Osc 2 Micro Detune", &percent},
    {Osc2Shape, "Osc2Shape", 1, 0.334f, "Osc 2 Shape", &noiseWaveType},
    {Osc2EnvShape, "Osc2EnvShape", 1, 0.5f, "Osc 2 F-Env to Shape", &biPercent},
    {Osc2Sync, "Osc2Sync", 1, 0.0f, "Osc 2 Sync", &onOff},
    {Osc2Phase, "Osc2Phase", 1, 0.0f, "Osc 2 Phase", &phaseType},
    {VoiceEQGain, "VoiceEQGain", 1, 0.5f, "Osc 2 EQ Gain", &eqGainType},
    {VoiceEQFreq, "VoiceEQFreq", 1, 0.6f, "Osc 2 EQ Freq", &eqFrequencyType},
    {VoiceEQKeytrack, "VoiceEQKeytrack", 1, 0.0f, "Osc 2 EQ Keytrack", &percent},
    {VoiceEQDrive, "VoiceEQDrive", 1, 0.0f, "Osc 2 EQ Drive", &percent},
    {MixOsc1, "MixOsc1", 1, 1.0f, "Osc 1 Level", &percent},
    {MixOsc2, "MixOsc2", 1, 1.0f, "Osc 2 Level", &percent},
    {MixSubOsc, "MixSubOsc", 1, 0.0f, "Sub Osc Level", &percent},
    {MixRing, "MixRing", 1, 0.0f, "Ring Mod Level", &percent},
    {MixDrive, "MixDrive", 1, 0.0f, "Mixer Drive", &percent},
    {LpfCutoff, "LpfCutoff", 2, 1.0f, "LPF Cutoff", &percent},
    {LpfReso, "LpfReso", 2, 0.0f, "LPF Reso", &percent},
    {LpfSlope, "LpfSlope", 2, 1.0f, "LPF Slope", &slopeType},
    {LpfDrive, "LpfDrive", 2, 0.0f, "LPF Saturation", &percent},
    {LpfEnv, "LpfEnv", 2, 0.5f, "LPF Env", &biPercent},
    {LpfKey, "LpfKey", 2, 1.0f, "LPF Keytrack", &percent},
    {Env1Att, "Env1Att", 3, 0.0f, "Filter Attack", &timeType},
    {Env1Dec, "Env1Dec", 3, 0.5f, "Filter Decay", &timeType},
    {Env1Sus, "Env1Sus", 3, 0.0f, "Filter Sustain", &percent},
    {Env1Rel, "Env1Rel", 3, 0.25f, "Filter Release", &timeType},
    {Env2Att, "Env2Att", 3, 0.0f, "Amp Attack", &timeType},
    {Env2Dec, "Env2Dec", 3, 0.5f, "Amp Decay", &timeType},
    {Env2Sus, "Env2Sus", 3, 1.0f, "Amp Sustain", &percent},
    {Env2Rel, "Env2Rel", 3, 0.0f, "Amp Release", &timeType},
    {Env3StartLevel, "Env3StartLevel", 3, 0.5f, "Env 3 Start Level", &biPercent},
    {Env3AttackTime, "Env3AttackTime", 3, 0.0f, "Env 3 Start Time", &startTimeType},
    {Env3Slope1, "Env3Slope1", 3, 0.5f, "Env 3 Slope Hold", &biPercent},
    {Env3Slope2, "Env3Slope2", 3, 0.5f, "Env 3 Slope Release", &biPercent},
    {Env3Dest, "Env3Dest", 3, 0.0f, "Env 3 Destination", &envelope3TargetType},
    {LFO1Dest, "LFO1Dest", 4, 0.333f, "LFO 1 Dest", &lfo1TargetType},
    {LFO1Depth, "LFO1Depth", 4, 0.0f, "LFO 1 Depth", &percent},
    {LFO1DepthFade, "LFO1DepthFade", 4, 0.5f, "LFO 1 Depth Fade", &lfoFade},
    {ModLfoMode, "ModLfoMode", 4, 0.0f, "LFO 1 Sync", &offOnType},
    {ModLfoRate, "ModLfoRate", 4, 0.524f, "LFO 1 Rate", &rateType},
    {ModLfoShape, "ModLfoShape", 4, 0.0f, "LFO 1 Shape", &lfoShapeType},
    {Mod1Dest, "Mod1Dest", 4, 0.0f, "Mod Dest", &modTargetType},
    {Mod1Source, "Mod1Source", 4, 0.0f, "Mod Source", &modSourceType},
    {Mod1Depth, "Mod1Depth", 4, 0.5f, "Mod Depth", &biPercent},
    {Mod2Dest, "Mod2Dest", 4, 1.0f, "LFO 2 Dest", &modTargetType},
    {Mod2Depth, "Mod2Depth", 4, 0.0f, "LFO 2 Depth", &percent},
    {LFO2DepthFade, "LFO2DepthFade", 4, 0.5f, "LFO 2 Depth Fade", &lfoFade},
    {ModLfo2Mode, "ModLfo2Mode", 4, 0.0f, "LFO 2 Sync", &offOnType},
    {ModLfo2Rate, "ModLfo2Rate", 4, 0.524f, "LFO  2 Rate", &rateType},
    {ModLfo2Shape, "ModLfo2Shape", 4, 0.0f, "LFO 2 Shape", &lfoShapeType},
    {AmpShape, "AmpShape", 5, 0.0f, "Amp Shape", &percent},
    {AmpLevel, "AmpLevel", 5, 0.5f, "Amp Level", &levelTo12dB},
    {Width, "Width", 5, 0.7f, "Stereo Width", &percent},
    {VeloDest, "VeloDest", 6, 0.0f, "Velo 1 Dest", &velocityTargetType},
    {VeloDepth, "VeloDepth", 6, 0.5f, "Velo 1 Depth", &percent},
    {VeloDest2, "VeloDest2", 6, 0.0f, "Velo 2 Dest", &velocityTargetType},
    {VeloDepth2, "VeloDepth2", 6, 0.0f, "Velo 2 Depth", &percent},
    {MWDest, "MWDest", 6, 0.0f, "MW Dest", &wheelTargetType},
    {MWDepth, "MWDepth", 6, 0.5f, "MW Depth", &biPercent},
    {ATDest, "ATDest", 6, 0.0f, "AT Dest", &wheelTargetType},
    {ATDepth, "ATDepth", 6, 0.5f, "AT Depth", &biPercent},
};
// Built from a row above, so it has to be initialised after the table. It is not among the
// alternatives, and currentRow doesn't return it for Polyphony.
const kxParameterInfo tenVoicesRow = variant(parameters[Polyphony], &tenVoicesType);

namespace {

// A row that stands in while another parameter is within a range of steps.
struct Alternative {
    kxParameterInfo row;
    // Its step is found with its type in the main table, so a selector must not have an
    // alternative of its own.
    Parameter selector;
    int32_t firstStep, lastStep;
};

// Lookups stop at the first match, so a row or a selector should appear once. Steps 2 to 4 of a
// velocity destination are the oscillator shapes, which the depth moves both ways: 0.5 then means
// none instead of half. Wheel and pressure depths are biPercent throughout and need no entry.
const Alternative alternatives[] = {
    {variant(parameters[Osc1Fine], &wideFineType), Osc1Range, 0, 0},
    {variant(parameters[Osc2Fine], &rateType), Osc2Range, 0, 0},
    {variant(parameters[ModLfoRate], &syncType), ModLfoMode, 1, 1},
    {variant(parameters[ModLfo2Rate], &syncType), ModLfo2Mode, 1, 1},
    {variant(parameters[VeloDepth], &biPercent), VeloDest, 2, 4},
    {variant(parameters[VeloDepth2], &biPercent), VeloDest2, 2, 4},
};

const Alternative* alternativeOf(int32_t index) {
    for (const Alternative& alternative : alternatives)
        if (alternative.row.index == index) return &alternative;
    return nullptr;
}

}  // namespace

// Goes by the main table's type and ignores alternatives, which suits switches and lists of a
// fixed type. The index is not checked and must be from 0 to below parameterCount.
int32_t stepOf(const kxDSP& values, int32_t index) {
    return parameters[index].type->toStep(values.getParameter(index));
}

// True for such a row even while its main type applies.
bool isDynamic(int32_t index) {
    return alternativeOf(index) != nullptr;
}

// With VeloDest on step 1, Cutoff, VeloDepth gets its main row with percent; on step 2, Osc 1
// Shape, the alternative with biPercent. The pointer leads into static tables and is not the
// caller's to free. Ask again after the selector has moved.
const kxParameterInfo* currentRow(const kxDSP& values, int32_t index) {
    if (const Alternative* alternative = alternativeOf(index)) {
        const int32_t step = stepOf(values, alternative->selector);
        if (step >= alternative->firstStep && step <= alternative->lastStep) return &alternative->row;
    }
    return parameters + index;
}

// The lookup in reverse: a change of Osc1Range leads to Osc1Fine, whose value then has to be shown
// anew.
int32_t rowThatDependsOn(int32_t index) {
    for (const Alternative& alternative : alternatives)
        if (alternative.selector == index) return alternative.row.index;
    return -1;
}

}  // namespace Zel::H3M::Poly
