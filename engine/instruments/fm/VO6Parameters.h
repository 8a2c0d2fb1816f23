#pragma once

#include "engine/blocks/modulators/Lfo.h"
#include "engine/instruments/fm/EffectSlot.h"
#include "engine/instruments/fm/FmSettings.h"

namespace Zel::H3M::VO6 {

inline constexpr int32_t macroCount = 8;
inline constexpr int32_t lfoCount = 2;
inline constexpr int32_t busCount = 3;
inline constexpr int32_t slotCount = busCount + 2;  // one for each bus, then two for the sum
inline constexpr int32_t modulationCount = 8;

// Parameters of each operator, after those that all FM instruments know.
enum OperatorParameter : int32_t { Pan = FmSettings::FirstStage + FmEnvelope::stageCount, Bus, operatorSize };

enum ModulationParameter : int32_t { ModSource, ModVia, ModDestination, ModDepth, modulationSize };

inline constexpr int32_t lfoSize = LfoSettings::Fade + 1;
inline constexpr int32_t slotSize = 1 + EffectSlot::valueCount;  // the choice, then its values

enum Parameter : int32_t {
    Macro1,
    Algorithm = Macro1 + macroCount,
    Feedback,
    PlayingMode,
    GlideTime,
    Polyphony,
    Level,
    Op1,
    FiltMode = Op1 + OperatorBank::operatorCount * operatorSize,
    FiltCutoff,
    FiltReso,
    FiltKey,
    FiltEnv,
    FiltAttack,
    Lfo1 = FiltAttack + FmEnvelope::stageCount,
    SampleChoice = Lfo1 + lfoCount * lfoSize,
    SampleLevel,
    SampleTune,
    SampleKey,
    SampleVel,
    SampleBus,
    Mod1,
    FxA = Mod1 + modulationCount * modulationSize,
    LastFxValue = FxA + slotCount * slotSize - 1,
    // New ones go here, with a row in laterRows.
    parameterCount
};

// parameter: see LfoSettings.
constexpr int32_t lfoParameter(int32_t lfo, int32_t parameter) {
    return Lfo1 + lfo * lfoSize + parameter;
}

constexpr bool isInSlot(int32_t index) {
    return index >= FxA && index <= LastFxValue;
}
// The place of such a parameter: a slot, and one of its values; -1 is the choice of the effect.
struct SlotPlace {
    int32_t slot;
    int32_t value;
};
constexpr SlotPlace slotPlaceOf(int32_t index) {
    return {(index - FxA) / slotSize, (index - FxA) % slotSize - 1};
}

// Choices of an effect or a sample, which the message thread builds or loads.
constexpr bool choosesContent(int32_t index) {
    return index == SampleChoice || (isInSlot(index) && slotPlaceOf(index).value < 0);
}

// The sources and destinations of the modulation list, in the order of their names in Types.
// VO6Modulation.cpp gives them their values and their effect.
enum Source : int32_t {
    NoSource,
    FromMacro1,
    FromLfo1 = FromMacro1 + macroCount,
    FromFilterEnvelope = FromLfo1 + lfoCount,
    FromVelocity,
    FromKey,
    FromModWheel,
    FromPressure,
    FromPitchBend,
    FromExpression,
    FromRandom,
    sourceCount
};
enum Destination : int32_t {
    NoDestination,
    ToPitch,
    ToOperator1,
    ToFeedback = ToOperator1 + OperatorBank::operatorCount,
    ToCutoff,
    ToResonance,
    ToPan,
    ToLevel,
    ToLfo1Rate,
    ToSampleLevel = ToLfo1Rate + lfoCount,
    destinationCount
};

// Whether a macro moves anything, and whether anything plays into a bus, as the instrument is set. Any
// thread.
bool isMacroUsed(const kxDSP& instrument, int32_t macro);
bool isBusUsed(const kxDSP& instrument, int32_t bus);

// One row for each parameter.
extern const kxParameterInfo* const parameterTable;
// Names of the sections that the rows belong to, from 1; the first is no section.
inline constexpr const char* groupNames[] = {"",           "Macros",     "Main",       "Operator 1",
                                             "Operator 2", "Operator 3", "Operator 4", "Filter",
                                             "LFOs",       "Sample",     "Effects"};

namespace Types {
extern const kxParameterTypeExp cutoff;
extern const kxParameterTypeInt polyphony;
extern const kxParameterTypeInt sampleTune;
extern const kxParameterTypeString playingMode;
extern const kxParameterTypeString filterMode;
extern const kxParameterTypeString bus;
extern const kxParameterTypeString source;
extern const kxParameterTypeString destination;
inline constexpr H3EnvelopeTime glideTime{5.0f};
}  // namespace Types

}  // namespace Zel::H3M::VO6
