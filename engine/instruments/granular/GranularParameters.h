/*
 * Fixes the numbering of all the parameters and the arithmetic that finds one inside a repeated
 * block. Everything below targetCount can be modulated, and what follows it cannot. The
 * enumeration, the field lists and the generated table have to agree, because the index of a
 * generated row also serves as its key. The functions take block and field counted from 0 and
 * check neither, so a field that is too large silently lands in the next block.
 */
#pragma once

#include <span>

#include "engine/core/kxParameterInfo.h"
#include "engine/parameters/CurveTypes.h"

namespace Zel::H3M::Granular {

// The block starts below follow from these counts, so changing one moves every later index.
inline constexpr int32_t envelopeCount = 3, lfoCount = 2, randomCount = 4, slotCount = 8;

// clang-format off
// The places within the blocks that the table repeats for each modulator and slot.
namespace EnvelopeField {
// The last enumerator is no field but the distance from one block to the next.
enum : int32_t { Mode, TempoSync, Delay, Attack, Decay, Sustain, Release, AttackCurve, DecayCurve, ReleaseCurve, size };
}
namespace LfoField { enum : int32_t { Shape, Speed, Delay, Ramp, Steps, size }; }
namespace LfoExtra { enum : int32_t { Sync, OneShot, FirstStep, size = FirstStep + 16 }; }
namespace RandomMode { enum : int32_t { Boolean, NoteOn, size }; }
namespace SlotField { enum : int32_t { Scale, Source, Target, Enabled, Min, Max, Type, size }; }

enum Parameter : int32_t {
    GlideTime, GrainInterval, GrainLength, GrainPosition, GrainSpread, GrainSpreadSkew, GrainSpreadSlope,
    GrainStereoSpread, ReverseProbability, GrainTranspose, GrainTune, GrainLevel, PositionStart, PositionEnd,
    VaLevel, VaShape, NoiseLevel, FilterCutoff, FilterResonance, FilterMode,
    // Marks where the generated rows begin, at 20. The LFOs follow at 50, the random skews at 60
    // and the slot amounts at 64.
    FirstEnvelope,
    FirstLfo = FirstEnvelope + envelopeCount * EnvelopeField::size,
    FirstRandomSkew = FirstLfo + lfoCount * LfoField::size,
    FirstAmount = FirstRandomSkew + randomCount,
    targetCount = FirstAmount + slotCount,  // a slot can point at any parameter up to here

    GlideMode = targetCount, OutputVolume, Polyphony, SampleFile, SampleBaseNote, SampleTranspose,
    SampleFineTune, SampleNormalize, SamplePlaybackMode, ModWheelParameter, PitchBendUpRange,
    PitchBendDownRange, GrainLag, GrainShapeAttack, GrainShapeDecay, GrainShapeCurve, SteadyStateTriggerMode,
    VaOperation, VaTranspose, VaFineTune, NoiseColor,
    FirstLfoExtra,
    FirstRandomMode = FirstLfoExtra + lfoCount * LfoExtra::size,
    FirstSlot = FirstRandomMode + randomCount * RandomMode::size,
    // Comes after all the blocks, at 193. A parameter added behind it leaves the existing indices
    // alone, whereas one inserted earlier would shift the keys of the generated rows.
    GrainIntervalSync = FirstSlot + slotCount * SlotField::size,
    parameterCount
};
// clang-format on
static_assert(targetCount == 72 && parameterCount == 194, "Generated rows are saved under their index.");

// Blocks count from 0.
constexpr int32_t envelopeParameter(int32_t envelope, int32_t field) {
    // The sustain of the third envelope is 20 + 2 * 10 + 5 = 45.
    return FirstEnvelope + envelope * EnvelopeField::size + field;
}
constexpr int32_t lfoParameter(int32_t lfo, int32_t field) {
    return FirstLfo + lfo * LfoField::size + field;
}
// The third step of the second LFO is 93 + 18 + 2 + 2 = 115.
constexpr int32_t lfoExtraParameter(int32_t lfo, int32_t field) {
    return FirstLfoExtra + lfo * LfoExtra::size + field;
}
constexpr int32_t randomModeParameter(int32_t random, int32_t field) {
    return FirstRandomMode + random * RandomMode::size + field;
}
// The target of the second slot is 137 + 7 + 2 = 146.
constexpr int32_t slotParameter(int32_t slot, int32_t field) {
    return FirstSlot + slot * SlotField::size + field;
}

// Filled during static initialization, so the static initializers of other files must not read it.
extern const std::span<const kxParameterInfo> parameters;

// A row that stands in for one of the table while a switch is on.
struct SyncedRow {
    // The row replaced is the one whose index equals row.index.
    int32_t switchIndex;
    kxParameterInfo row;
};
extern const SyncedRow syncedRows[3];

extern const kxParameterTypeSquared grainIntervalType;                              // milliseconds
extern const kxParameterTypeSquared grainLengthType;                                // milliseconds
extern const kxParameterInterpolated<kxParameterTypeExp> cutoffType;                // Hz
extern const kxParameterInterpolated<kxParameterTypeVariableExp> envelopeTimeType;  // seconds
extern const kxParameterInterpolated<kxParameterTypeVariableExp> lfoTimeType;       // seconds
extern const kxParameterInterpolated<kxParameterTypeVariableExp> lfoRateType;       // Hz

}  // namespace Zel::H3M::Granular
