/*
 * Builds the instrument's complete parameter table once, during static initialization. Rows with a
 * name of their own are written out by hand, while those of envelopes, LFOs, random sources and
 * modulation slots are generated from short templates, and both kinds land at the index that the
 * Parameter enumeration gives them. The finished array is published as a span, and a few
 * alternative rows for tempo sync are derived from it. The definitions depend on their order:
 * types first, then the table, then what is copied from it.
 */
#include "engine/instruments/granular/GranularParameters.h"

#include <array>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/instruments/common/LfoState.h"
#include "engine/parameters/ParameterNamePool.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/voices/H3DrexSynth.h"

namespace Zel::H3M::Granular {

// These six are declared extern in the header, which gives them linkage beyond this file although
// they are const. The voice needs cutoffType, for instance, to turn a modulated value into Hz.
const kxParameterTypeSquared grainIntervalType{5.0f, 1000.0f, "%.2f", "ms"};
const kxParameterTypeSquared grainLengthType{10.0f, 1500.0f, "%.2f", "ms"};
const kxParameterInterpolated<kxParameterTypeExp> cutoffType{40.0f, 20000.0f, "Hz", "%.2f"};
const kxParameterInterpolated<kxParameterTypeVariableExp> envelopeTimeType{0.001f, 12.0f, 5.0f, "s"};
const kxParameterInterpolated<kxParameterTypeVariableExp> lfoTimeType{0.0f, 12.0f, 5.0f, "s"};
const kxParameterInterpolated<kxParameterTypeVariableExp> lfoRateType{0.05f, 50.0f, 10.0f, "Hz"};

namespace {

namespace Section {
// Each block of a kind takes the next number: envelopes 6 to 8, LFOs 9 and 10, random sources 11
// to 14, slots 16 to 23. Raising one of the counts in the header makes its groups run into the
// next kind unless these numbers move too.
constexpr uint32_t Global = 0, Sample = 1, Grain = 2, Oscillator = 3, Noise = 4, Filter = 5, Controllers = 15;
constexpr uint32_t Envelopes = 6, Lfos = 9, Randoms = 11, Slots = 16;  // the first of each kind
}  // namespace Section

using SharedTypes::bendRange;
using SharedTypes::biPercent;
using SharedTypes::onOff;
using SharedTypes::percent;
const kxParameterTypeSquared glideTimeType{0.025f, 5.0f, "%.2f", "s"};
const kxParameterTypeInt grainTransposeType{-24, 24, "%+d", "semis", 12};
const kxParameterTypeInt transposeType{-36, 36, "%+d", nullptr, 12};
// The position of a text is the step that the code compares, so texts may be reworded but not
// reordered. The same holds for the other lists here.
const kxParameterTypeString glideModeType{"Off|Legato|All"};
// Only a placeholder in the table, because GranularSynth::getParameterInfo asks the grain source
// for the row of SampleFile.
const kxParameterTypeString noSamplesType{""};
const kxParameterTypeString baseNoteType{"C|C#|D|D#|E|F|F#|G|G#|A|A#|B"};
const kxParameterTypeString playbackModeType{"Classic|Oscillator"};
const kxParameterTypeString triggeringType{"Single|Steady State"};
// Read as a switch by Voice::renderChunk: step 0 adds the oscillator to the grains and step 1
// multiplies them by it.
const kxParameterTypeString vaOperationType{"Add|Mul"};
const kxParameterTypeString noiseColourType{"White|Brown|Pink"};
// Both mode lists keep the order of GranularEnvelope::Mode. The first envelope has its own because
// its delay is hidden, so it shows no delay in the name either.
const kxParameterTypeString ampEnvelopeModeType{"ADSR|LOOP|ONE-SHOT"};
const kxParameterTypeString envelopeModeType{"DADSR|LOOP|ONE-SHOT"};
const kxParameterTypeString envelopeSyncType{"OFF|8/4|7/4|6/4|5/4|4/4|3/4|1T|2|4D|2T|4|8D|4T|8|16D|8T|16"};
const kxParameterTypeString scaleType{"x1|/10|/100"};
const kxParameterTypeString sourceType{
    "None|Mod Wheel|Pitch Wheel|Aftertouch|Expression|Env1|Env2|Env3|Lfo1|Lfo2|Note|Velocity1|"
    "Random1|Random2|Random3|Random4"};
const kxParameterTypeString slotTypeType{"Positive|Negative|Bipolar|Reversed"};

// The order of these rows is free, as each is stored under its own index. A named parameter that
// is left out here would keep an empty record without any error, and of two rows with the same
// index the later would win.
const kxParameterInfo namedRows[] = {
    {GlideTime, "GlideTime", Section::Global, 0.0f, "Glide Time", &glideTimeType},
    {GrainInterval, "GrainInterval", Section::Grain, 0.5f, "Grain Interval", &grainIntervalType},
    {GrainLength, "GrainLength", Section::Grain, 0.75f, "Grain Length", &grainLengthType},
    {GrainPosition, "GrainPosition", Section::Grain, 0.1f, "Grain Position", &percent},
    {GrainSpread, "GrainSpread", Section::Grain, 0.1f, "Grain Spread", &percent},
    {GrainSpreadSkew, "GrainSpreadSkew", Section::Grain, 0.5f, "Grain Spread Skew", &biPercent},
    {GrainSpreadSlope, "GrainSpreadSlope", Section::Grain, 0.5f, "Grain Spread Slope", &biPercent},
    {GrainStereoSpread, "GrainStereoSpread", Section::Grain, 0.5f, "Grain Stereo Spread", &percent},
    {ReverseProbability, "ReverseProbability", Section::Grain, 0.0f, "Grain Reverse %", &percent},
    {GrainTranspose, "GrainTranspose", Section::Grain, 0.5f, "Grain Transpose", &grainTransposeType},
    {GrainTune, "GrainTune", Section::Grain, 0.5f, "Grain Tune", &biPercent},
    {GrainLevel, "GrainLevel", Section::Grain, 1.0f, "Grain Level", &percent},
    {PositionStart, "PositionStart", Section::Grain, 0.0f, "Position Start", &percent},
    {PositionEnd, "PositionEnd", Section::Grain, 1.0f, "Position End", &percent},
    {VaLevel, "VaLevel", Section::Oscillator, 0.25f, "VA Level", &percent},
    {VaShape, "VaShape", Section::Oscillator, 0.0f, "VA Shape", &percent},
    {NoiseLevel, "NoiseLevel", Section::Noise, 0.0f, "Noise Level", &percent},
    {FilterCutoff, "FilterCutoff", Section::Filter, 0.5f, "Cutoff", &cutoffType},
    {FilterResonance, "FilterResonance", Section::Filter, 0.5f, "Resonance", &percent},
    {FilterMode, "FilterMode", Section::Filter, 0.0f, "Filter Mode", &percent},
    {GlideMode, "GlideMode", Section::Global, 0.0f, "Glide Mode", &glideModeType},
    {OutputVolume, "OutputVolume", Section::Global, 0.5f, "Volume", &percent},
    {Polyphony, "Polyphony", Section::Global, 0.5f, "Polyphony", &H3DrexSynth::polyphonyChoices},
    {SampleFile, "SampleFile", Section::Sample, 0.0f, "Sample", &noSamplesType},
    {SampleBaseNote, "SampleBaseNote", Section::Sample, 0.0f, "Sample Base Note", &baseNoteType},
    {SampleTranspose, "SampleTranspose", Section::Sample, 0.5f, "Sample Transpose", &transposeType},
    {SampleFineTune, "SampleFineTune", Section::Sample, 0.5f, "Sample Fine Tune", &biPercent},
    {SampleNormalize, "SampleNormalize", Section::Sample, 1.0f, "Normalize", &onOff},
    {SamplePlaybackMode, "SamplePlaybackMode", Section::Sample, 0.0f, "Sample Playback Mode",
     &playbackModeType},
    {ModWheelParameter, "ModWheelParameter", Section::Controllers, 0.0f, "ModWheel", &percent},
    {PitchBendUpRange, "PitchBendUpRange", Section::Controllers, 0.16666667f, "Pitch Bend Up", &bendRange},
    {PitchBendDownRange, "PitchBendDownRange", Section::Controllers, 0.16666667f, "Pitch Bend Down",
     &bendRange},
    {GrainLag, "GrainLag", Section::Grain, 0.1f, "Grain Position Lag", &percent},
    {GrainShapeAttack, "GrainShapeAttack", Section::Grain, 0.1f, "Grain Envelope Attack", &percent},
    {GrainShapeDecay, "GrainShapeDecay", Section::Grain, 0.1f, "Grain Envelope Decay", &percent},
    {GrainShapeCurve, "GrainShapeCurve", Section::Grain, 0.0f, "Grain Envelope Curve", &percent},
    {SteadyStateTriggerMode, "SteadyStateTriggerMode", Section::Grain, 0.0f, "Initial Triggering",
     &triggeringType},
    {VaOperation, "VaOperation", Section::Oscillator, 0.0f, "VA Mode", &vaOperationType},
    {VaTranspose, "VaTranspose", Section::Oscillator, 0.5f, "VA Transpose", &transposeType},
    {VaFineTune, "VaFineTune", Section::Oscillator, 0.5f, "VA Fine Tune", &biPercent},
    {NoiseColor, "NoiseColor", Section::Noise, 0.0f, "Noise Color", &noiseColourType},
    {GrainIntervalSync, "GrainIntervalSync", Section::Grain, 0.0f, "Grain Sync", &onOff},
};

// The named rows, and between them those of the modulators and slots, whose key is their index.
class GranularParameterTable {
public:
    GranularParameterTable() {
        // Named rows and generated blocks fill separate indices, so these five loops could run in
        // any order, but all must be done before the target list below reads the names.
        for (const kxParameterInfo& row : namedRows) records[size_t(row.index)] = row;
        for (int32_t envelope = 0; envelope < envelopeCount; ++envelope) addEnvelope(envelope);
        for (int32_t lfo = 0; lfo < lfoCount; ++lfo) addLfo(lfo);
        for (int32_t random = 0; random < randomCount; ++random) addRandom(random);
        for (int32_t slot = 0; slot < slotCount; ++slot) addSlot(slot);

        // Joins the first 72 names in index order, so that the number of a choice is also the
        // index of the parameter it points at. The slots' rows already hold the address of
        // targetType and see the list once it is set. A name containing the separator would shift
        // all choices after it.
        std::string targets = records[0].name;
        for (size_t index = 1; index < targetCount; ++index) targets.append("|").append(records[index].name);
        targetType.setStrings(namePool.intern(targets));
    }

    std::array<kxParameterInfo, parameterCount> records;

private:
    struct Row {
        std::string name;
        // A reference, of which add keeps the address in the record. The type must therefore
        // outlive the table, so a temporary must not be passed here.
        const kxParameterType& type;
        float defaultValue = 0.0f;
    };

    void add(int32_t index, uint32_t group, const Row& row) {
        // The key is the bare index as text, while the shown name is interned because the record
        // refers to it after the Row is gone.
        records[size_t(index)] = {
            index,    namePool.internNumbered("", index), group, row.defaultValue, namePool.intern(row.name),
            &row.type};
    }
    // The block's number, from 1, follows each name.
    void addBlock(int32_t index, uint32_t firstGroup, int32_t block, std::initializer_list<Row> rows) {
        // Rows take consecutive indices, so a list must follow the order of its field enumeration
        // exactly. The fourth row of the second envelope gets index 30 + 3 = 33, group 7 and the
        // name Attack2. Each row is copied, since the elements of an initializer list are const.
        for (Row row : rows) {
            row.name += std::to_string(block + 1);
            add(index++, firstGroup + uint32_t(block), row);
        }
    }

    void addEnvelope(int32_t envelope) {
        addBlock(envelopeParameter(envelope, 0), Section::Envelopes, envelope,
                 {{"Mode", envelope == 0 ? ampEnvelopeModeType : envelopeModeType},
                  {"Tempo Sync", envelopeSyncType},
                  {"Delay", envelopeTimeType},
                  {"Attack", envelopeTimeType, 0.1f},
                  {"Decay", envelopeTimeType, 0.5f},
                  {"Sustain", percent, 1.0f},
                  {"Release", envelopeTimeType, 0.25f},
                  {"Attack Curve", percent, 0.5f},
                  {"Decay Curve", percent, 0.5f},
                  {"Release Curve", percent, 0.5f}});
    }
    void addLfo(int32_t lfo) {
        // An LFO has two blocks. These five rows lie below targetCount and can be modulated, the
        // switches and steps that follow lie above it and cannot.
        addBlock(lfoParameter(lfo, 0), Section::Lfos, lfo,
                 {{"Shape", LfoState::shapeChoices},
                  {"Speed", lfoRateType},
                  {"Delay", lfoTimeType},
                  {"Ramp", lfoTimeType},
                  {"Steps", LfoState::lfoStepCountType}});
        // The header reserves 16 places for steps. If mostSteps were larger, the last ones would
        // overwrite the rows of the next block.
        addBlock(lfoExtraParameter(lfo, 0), Section::Lfos, lfo, {{"Sync", onOff}, {"One-Shot", onOff}});
        const std::string stem = "Lfo" + std::to_string(lfo + 1) + " Step";
        for (int32_t step = 0; step < LfoState::mostSteps; ++step)
            add(lfoExtraParameter(lfo, LfoExtra::FirstStep + step), Section::Lfos + uint32_t(lfo),
                {stem + std::to_string(step + 1), LfoState::lfoStepValueType, 0.5f});
    }
    void addRandom(int32_t random) {
        // The number stands inside these names and not at their end, so addBlock cannot make them.
        const std::string stem = "Random" + std::to_string(random + 1);
        const uint32_t group = Section::Randoms + uint32_t(random);
        add(FirstRandomSkew + random, group, {stem + " Skew", biPercent, 0.5f});
        add(randomModeParameter(random, RandomMode::Boolean), group, {stem + " Boolean Mode", onOff});
        add(randomModeParameter(random, RandomMode::NoteOn), group, {stem + " Note-on Mode", onOff});
    }
    void addSlot(int32_t slot) {
        // The amount is kept apart from the slot's other rows because it lies below targetCount,
        // which lets one slot modulate the amount of another.
        addBlock(FirstAmount + slot, Section::Slots, slot, {{"Modulation Amount", percent, 1.0f}});
        addBlock(slotParameter(slot, 0), Section::Slots, slot,
                 {{"Scale", scaleType},
                  {"Source", sourceType},
                  {"Target", targetType},
                  {"Enabled", onOff},
                  {"Min", percent},
                  {"Max", percent, 1.0f},
                  {"Type", slotTypeType}});
    }

    // Owns the generated texts. The records point into it and at targetType, so the table has to
    // stay where it was built.
    ParameterNamePool namePool;
    kxParameterTypeString targetType{""};
};
const GranularParameterTable table;

SyncedRow synced(int32_t switchIndex, int32_t index) {
    return {switchIndex, variant(table.records[size_t(index)], &synthDivisions.type)};
}

}  // namespace

// Position and index are the same, so a row is found by plain offset.
const std::span<const kxParameterInfo> parameters = table.records;

// Copies finished rows, hence its place after the table. Each LFO is listed by hand, so a further
// one needs a line here and a larger size in the header.
const SyncedRow syncedRows[] = {
    synced(GrainIntervalSync, GrainInterval),
    synced(lfoExtraParameter(0, LfoExtra::Sync), lfoParameter(0, LfoField::Speed)),
    synced(lfoExtraParameter(1, LfoExtra::Sync), lfoParameter(1, LfoField::Speed)),
};

}  // namespace Zel::H3M::Granular
