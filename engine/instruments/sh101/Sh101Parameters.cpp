/*
 * Builds the table that describes each parameter: its key, section, default, label and the type
 * that converts and prints its value. Parameters with names of their own are listed by hand, while
 * the rows of the pattern's steps and the spare rows are generated. The Table constructor puts
 * them all at the position of their index, so a reader can use a parameter's index directly on the
 * exported span. The synced LFO speed is a separate row beside the table, as it shares an index
 * with the free one.
 */
#include "engine/instruments/sh101/Sh101Parameters.h"

#include <array>
#include <cmath>

#include "engine/blocks/modulators/SongTime.h"
#include "engine/instruments/common/SequencedSynth.h"
#include "engine/parameters/ParameterNamePool.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M::SH101 {

namespace {

namespace Section {
// The numbers go into the rows, so a section inserted in the middle would renumber those after it.
enum : uint32_t {
    Lfo = 1,
    Oscillator,
    Mixer,
    Filter,
    Amplifier,
    Envelope,
    LoFi,
    Arpeggiator,
    Sequencer,
    Global
};
}

float lfoHzAt(float x) {  // 0.0889 to 40
    return std::exp((((23.28379f * x - 45.96363f) * x + 23.6244f) * x + 5.16468f) * x - 2.42037f);
}

using SharedTypes::onOff;
using SharedTypes::percent;
const kxParameterTypeInt semitonesType{-24, 24, "%+d", "Semitones", 12};
const kxParameterTypeInt octavesType{1, 3, "%d", "Oct"};
// Shown from 1, while the sequencer's own step, which is added to FirstGate and the like, counts
// from 0.
const kxParameterTypeInt stepNumberType{1, stepCount, "%d", nullptr, 10};
const kxParameterTypeInt playbackStepsType{2, stepCount, "%d", nullptr, 10};
const kxParameterTypeSquared portamentoTimeType{0.01f, 5.0f, "%.2f", "s"};
const kxParameterInterpolated<kxParameterTypeVariableExpPower> attackType{0.001f, 3.587f, 0.66f, 2.1f, "s"};
const kxParameterInterpolated<kxParameterTypeVariableExp> decayType{0.002f, 20.0f, 4.3f, "s"};
const kxParameterInterpolated<kxParameterTypeVariableExp> releaseType{0.002f, 18.0f, 4.3f, "s"};
const kxParameterInterpolated<kxParameterTypeCustomFunc> lfoRateType{lfoHzAt, "Hz"};
// At 0 the lo-fi stage leaves out that half altogether, which the display shows as Off.
const SpecialParameterDisplay<kxParameterTypePercent, 1> percentWithOffType{{{0.0f, "Off"}}};
// For this and the lists below, the position of a name is the step that the synth reads, so
// reordering or inserting names changes what stored values mean.
const kxParameterTypeString portamentoModeType{"All|Legato|Off"};
// Noise has to stay at position 8, counted from 0, where Sh101.cpp looks for it as noiseShape.
const kxParameterTypeString lfoShapeType{
    "Ramp Up|Ramp Down|Triangle|Sine|Square|Positive Square|RND1|RND2|Noise"};
const kxParameterTypeString rangeType{"16'|8'|4'|2'"};
// In the order of PwmSource in Sh101.cpp.
const kxParameterTypeString pwmSourceType{"Env|Manual|Lfo"};
// In the order of SubMode in Sh101.cpp; the digits are octaves down, so 2 goes with a ratio of
// 0.25 and 1 with 0.5.
const kxParameterTypeString subModeType{"2 narrow|2|1"};
// Position 1 makes the amplifier follow the envelope.
const kxParameterTypeString vcaModeType{"Gate|Env"};
const kxParameterTypeString envTriggerType{"Lfo|Gate|Gate+Trig"};
const kxParameterTypeString clockSourceType{"LFO|DAW"};
const kxParameterTypeString panelColourType{"Grey|Red|Blue|White|Yellow"};

// Each row holds the index, the key, the section, the default, the label and the type. Defaults
// are stored values from 0 to 1, not plain ones: 0.5 means no transposition in a range of -24 to
// 24, and the middle one of three names. The order of the rows is free, since Table sorts them in
// by index.
const kxParameterInfo namedRows[] = {
    {OutputVolume, "OutputVolume", Section::Global, 0.25f, "Volume", &percent},
    {GlobalTranspose, "GlobalTranspose", Section::Global, 0.5f, "Transpose", &semitonesType},
    {ModWheelLfoAmount, "ModWheelLfoAmount", Section::Global, 0.0f, "ModWheel Lfo Amount", &percent},
    {PortamentoMode, "PortamentoMode", Section::Global, 1.0f, "Portamento Mode", &portamentoModeType},
    {PortamentoTime, "PortamentoTime", Section::Global, 0.0f, "Portamento Time", &portamentoTimeType},
    {LfoShape, "LfoShape", Section::Lfo, 0.0f, "Lfo Shape", &lfoShapeType},
    {LfoSync, "LfoSync", Section::Lfo, 0.0f, "Lfo Sync", &onOff},
    {LfoSpeed, "LfoSpeed", Section::Lfo, 0.0f, "Lfo Speed", &lfoRateType},
    {LfoPitchModulationAmount, "LfoPitchModulationAmount", Section::Oscillator, 0.0f, "LFO Pitch Modulation",
     &percent},
    {VcoRange, "VcoRange", Section::Oscillator, 1.0f, "VCO Range", &rangeType},
    {PulseWidth, "PulseWidth", Section::Oscillator, 0.0f, "Pulse Width", &percent},
    {PulseWidthModulationSource, "PulseWidthModulationSource", Section::Oscillator, 0.5f, "PWM Source",
     &pwmSourceType},
    {OscSaw, "OscSaw", Section::Mixer, 1.0f, "Saw Level", &percent},
    {OscPulse, "OscPulse", Section::Mixer, 0.0f, "Pulse Level", &percent},
    {SubType, "SubType", Section::Mixer, 1.0f, "Sub Mode", &subModeType},
    {SubLevel, "SubLevel", Section::Mixer, 0.0f, "Sub Level", &percent},
    {NoiseLevel, "NoiseLevel", Section::Mixer, 0.0f, "Noise Level", &percent},
    {VcfCutoff, "VcfCutoff", Section::Filter, 1.0f, "Cutoff", &percent},
    {VcfReso, "VcfReso", Section::Filter, 0.0f, "Resonance", &percent},
    {VcfEnvAmount, "VcfEnvAmount", Section::Filter, 0.0f, "Vcf Env Amount", &percent},
    {VcfModAmount, "VcfModAmount", Section::Filter, 0.0f, "Vcf Mod Amount", &percent},
    {VcfKeyboardAmount, "VcfKeyboardAmount", Section::Filter, 0.0f, "Vcf Kbd Amount", &percent},
    {VcaMode, "VcaMode", Section::Amplifier, 1.0f, "VCA Mode", &vcaModeType},
    {VcaEnvTrig, "VcaEnvTrig", Section::Envelope, 0.5f, "VCA Env Trig", &envTriggerType},
    {EnvAttack, "EnvAttack", Section::Envelope, 0.1f, "Env1 Attack", &attackType},
    {EnvDecay, "EnvDecay", Section::Envelope, 0.5f, "Env1 Decay", &decayType},
    {EnvSustain, "EnvSustain", Section::Envelope, 1.0f, "Env1 Sustain", &percent},
    {EnvRelease, "EnvRelease", Section::Envelope, 0.25f, "Env1 Release", &releaseType},
    {Reserved1, "Reserved1", Section::Global, 0.0f, "Reserved", &onOff},
    {Reserved2, "Reserved2", Section::Global, 0.0f, "Reserved", &onOff},
    {Reserved3, "Reserved3", Section::Global, 0.0f, "Reserved", &onOff},
    {ArpeggiatorUp, "ArpeggiatorUp", Section::Arpeggiator, 0.0f, "Arp Up", &onOff},
    {ArpeggiatorDown, "ArpeggiatorDown", Section::Arpeggiator, 0.0f, "Arp Down", &onOff},
    {ArpeggiatorUpDown, "ArpeggiatorUpDown", Section::Arpeggiator, 0.0f, "Arp Up/Down", &onOff},
    {ArpeggiatorGate, "ArpeggiatorGate", Section::Arpeggiator, 0.5f, "Arpeggiator Gate", &percent},
    {ArpeggiatorHold, "ArpeggiatorHold", Section::Arpeggiator, 0.0f, "Arpeggiator Hold", &onOff},
    {ArpeggiatorOctaves, "ArpeggiatorOctaves", Section::Arpeggiator, 0.0f, "Arpeggiator Octaves",
     &octavesType},
    {StepSequencerRecord, "StepSequencerRecord", Section::Sequencer, 0.0f, "StepSeq Record", &onOff},
    {StepSequencerPlayback, "StepSequencerPlayback", Section::Sequencer, 0.0f, "StepSeq Playback", &onOff},
    {StepSequencerClear, "StepSequencerClear", Section::Sequencer, 0.0f, "StepSeq Reset", &onOff},
    {StepSequencerTimeShiftLeft, "StepSequencerTimeShiftLeft", Section::Sequencer, 0.0f, "StepSeq Shift Left",
     &onOff},
    {StepSequencerTimeShiftRight, "StepSequencerTimeShiftRight", Section::Sequencer, 0.0f,
     "StepSeq Shift Right", &onOff},
    {StepSequencerCurrentStep, "StepSequencerCurrentStep", Section::Sequencer, 0.0f, "StepSeq Step",
     &stepNumberType},
    {StepSequencerNumPlaybackSteps, "StepSequencerNumPlaybackSteps", Section::Sequencer, 1.0f,
     "StepSeq Playback Steps", &playbackStepsType},
    {StepSequencerTie, "StepSequencerTie", Section::Sequencer, 0.0f, "StepSeq Tie", &onOff},
    {StepSequencerLegato, "StepSequencerLegato", Section::Sequencer, 0.0f, "StepSeq Legato", &onOff},
    {StepSequencerRest, "StepSequencerRest", Section::Sequencer, 0.0f, "StepSeq Rest", &onOff},
    {StepSequencerTranspose, "StepSequencerTranspose", Section::Sequencer, 0.5f, "StepSeq Transpose",
     &semitonesType},
    {StepSequencerClockSource, "StepSequencerClockSource", Section::Arpeggiator, 0.0f, "Arp/Seq Clock Source",
     &clockSourceType},
    {StepSequencerStepSpeed, "StepSequencerStepSpeed", Section::Arpeggiator, 0.0f, "Arp/Seq Speed",
     &synthDivisions.type},
    {StepSequencerSwing, "StepSequencerSwing", Section::Arpeggiator, 0.0f, "Arp/Seq Swing", &percent},
    {StepSequencerLocked, "StepSequencerLocked", Section::Sequencer, 0.0f, "StepSeq Locked", &onOff},
    {FrontPanelColor, "FrontPanelColor", Section::Global, 0.0f, "Front Panel Color", &panelColourType},
    {LofiOnOff, "LofiOnOff", Section::LoFi, 0.0f, "Lo-Fi", &onOff},
    {DecimatorAmount, "DecimatorAmount", Section::LoFi, 0.0f, "Decimator", &percentWithOffType},
    {BitCrushAmount, "BitCrushAmount", Section::LoFi, 0.0f, "Bitcrush", &percentWithOffType},
    {LofiDryWet, "LofiDryWet", Section::LoFi, 0.5f, "Lo-Fi Dry/Wet", &percent},
};

// The named rows, and between them the rows whose key is their index.
struct Table {
    // An index that is neither named, nor a step's, nor spare would be left without a description,
    // so a new parameter needs its row along with its index.
    Table() {
        // If two rows had the same index, the later one would win.
        for (const kxParameterInfo& row : namedRows) rows[size_t(row.index)] = row;
        for (int32_t step = 0; step < stepCount; ++step) {
            addStepRow(FirstNote, step, 1.0f, "Note ", SequencedSynth::stepNoteType);
            // The same default gate that Sh101 writes for a recorded step without legato.
            addStepRow(FirstGate, step, SequencedSynth::defaultGate, "Gate ", SequencedSynth::stepGateType);
            addStepRow(FirstActive, step, 1.0f, "Step ", onOff);
        }
        // Spare indices get harmless switches as placeholders, so the table has no gap at its end.
        // A named parameter must lie below FirstSpare, or this loop would replace its row.
        for (int32_t index = FirstSpare; index < parameterCount; ++index)
            rows[size_t(index)] = {index, texts.internNumbered("", index), Section::Global, 0.0f, "Reserved",
                                   &onOff};
    }
    // The key comes from the index and the label from the step counted from 1. If FirstNote were
    // 100, step 4 would get the key 104 and the label Note 5. The row keeps the address of the
    // type, so the type has to outlive the table.
    void addStepRow(int32_t first, int32_t step, float defaultValue, const char* stem,
                    const kxParameterType& type) {
        const int32_t index = first + step;
        rows[size_t(index)] = {index,        texts.internNumbered("", index),      Section::Sequencer,
                               defaultValue, texts.internNumbered(stem, step + 1), &type};
    }

    // Owns the generated keys and labels that the rows refer to, so it has to live as long as they
    // do.
    ParameterNamePool texts;
    std::array<kxParameterInfo, parameterCount> rows;
};
// Defined ahead of the two exported objects because both are made from it, and objects in one file
// are initialised from top to bottom.
const Table table;

}  // namespace

const std::span<const kxParameterInfo> parameters = table.rows;
// A copy of the row of the LFO's speed with another type. It is a lasting object because
// getParameterInfo hands out its address.
const kxParameterInfo syncedLfoSpeed = variant(table.rows[LfoSpeed], &synthDivisions.type);

}  // namespace Zel::H3M::SH101
