/*
 * Defines the table that describes the instrument's parameters: identifier, name, section,
 * starting position, label and value type. The value types come first because the rows store their
 * addresses; those in the unnamed namespace can be reached from other files only through these
 * pointers. Rows are looked up by indexing with a Parameter, so their order has to follow the
 * enum. The two synced infos at the end build on finished rows, and the voice uses cutoffType
 * directly to turn a modulated cutoff into Hz.
 */
#include "engine/instruments/j106/J106Parameters.h"

#include "engine/blocks/modulators/SongTime.h"
#include "engine/parameters/ParameterVariants.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/voices/H3DrexSynth.h"

namespace Zel::H3M::J106 {

const kxParameterInterpolated<kxParameterTypeExp> cutoffType{40.0f, 90000.0f, "Hz", "%.2f"};

namespace {

namespace Section {
// A plain enum inside a namespace needs the Section:: prefix yet converts to an integer without a
// cast. Its order isn't that of the table, where the Chorus rows precede the Arpeggiator ones.
enum : uint32_t {
    Global,
    Oscillators,
    Filter,
    Amplifier,
    Envelope1,
    Envelope2,
    Lfo,
    Performance,
    Arpeggiator,
    Chorus
};
}

using SharedTypes::bendRange;
using SharedTypes::onOff;
using SharedTypes::percent;
// Whole semitones. Three rows share it, and a voice has four lanes for the notes of a chord.
const kxParameterTypeInt chordNoteType{0, 127, "%d", "semi", 10};
const kxParameterTypeInt arpRangeType{1, 3, "%d", "Oct"};
// The lower end equals the default of VoiceSettings::glideSeconds. Turning glide off is left to
// the glide mode, not to a time of zero.
const kxParameterTypeSquared glideTimeType{0.01f, 5.0f, "%.2f", "s"};
const kxParameterTypeFloat highPassType{50.0f, 3000.0f, "%.2f", "Hz"};
// Shared by attack, decay and release of both envelopes. It starts at 1 ms, which is 48 samples at
// 48 kHz, and not at 0.
const kxParameterInterpolated<kxParameterTypeVariableExp> envelopeTimeType{0.001f, 12.0f, 5.0f, "s"};
// Starts at 0, unlike the envelope times, because delay and ramp may be absent: for a ramp of 0
// samples Voice::updateLfoRamp sets the fade to 1 at once.
const kxParameterInterpolated<kxParameterTypeVariableExp> lfoTimeType{0.0f, 3.0f, 5.8f, "s", "%.3f"};
const kxParameterInterpolated<kxParameterTypeExp> rateType{0.1f, 30.0f, "Hz", "%.2f"};
// The names stand in the order of VoiceSettings::Glide; keep the two in step.
const kxParameterTypeString glideModeType{"Off|Legato|All"};
const kxParameterTypeString voiceModeType{"SINGLE|UNISON|CHORD"};
// The voice knows no selected source: it adds up a share for each of these four, held in
// pwmLfoDepth, pwmManual and pwmEnv.
const kxParameterTypeString pwmSourceType{"Lfo|Manual|Env1|Env2"};
const kxParameterTypeString envDirectionType{"Normal|Invert"};
// The same order as VoiceSettings::Vca, whose first two values also index the voice's envelope
// buffers.
const kxParameterTypeString vcaModeType{"Env1|Env2|Gate"};
const kxParameterTypeString lfoShapeType{"Ramp Up|Ramp Down|Triangle|Sine|Square|Positive Square|RND1|RND2"};
const kxParameterTypeString lfoTriggerModeType{"Auto|Manual"};
const kxParameterTypeString arpModeType{
    "As Played|Up|Down|Up & Down|Up & Down Repeat|Down & Up|Down & Up Repeat|Random"};
const kxParameterTypeString noiseModelType{"Modern|Vintage"};

}  // namespace

// The number in a row is a position within the range of its type, not a plain value: 1.0 for
// VcfCutoff means 90 kHz, and 0.0 for LfoSpeed means 0.1 Hz. A row too many or too few clashes
// with the array size declared in the header and doesn't compile, but two swapped rows go
// unnoticed and leave an index pointing at the wrong description. Rows of one section needn't be
// adjacent: the last three belong to Filter and Oscillators.
const kxParameterInfo parameters[] = {
    {OutputVolume, "OutputVolume", Section::Global, 0.5f, "Volume", &percent},
    {Polyphony, "Polyphony", Section::Global, 0.5f, "Polyphony", &H3DrexSynth::polyphonyChoices},
    {AnalogueNess, "AnalogueNess", Section::Global, 0.0f, "Analog", &percent},
    {GlideMode, "GlideMode", Section::Global, 0.0f, "Glide Mode", &glideModeType},
    {GlideTime, "GlideTime", Section::Global, 0.0f, "Glide Time", &glideTimeType},
    {OscVoiceMode, "OscVoiceMode", Section::Oscillators, 0.0f, "Voice Mode", &voiceModeType},
    {UnisonDetuneAmount, "UnisonDetuneAmount", Section::Oscillators, 0.0f, "Unison Detune", &percent},
    {Osc1Saw, "Osc1Saw", Section::Oscillators, 1.0f, "Saw", &onOff},
    {Osc1Pulse, "Osc1Pulse", Section::Oscillators, 0.0f, "Pulse", &onOff},
    {SubOn, "SubOn", Section::Oscillators, 0.0f, "Sub", &onOff},
    {SubLevel, "SubLevel", Section::Oscillators, 0.0f, "Sub Level", &percent},
    {NoiseLevel, "NoiseLevel", Section::Oscillators, 0.0f, "Noise Level", &percent},
    {PulseWidthModulation, "PulseWidthModulation", Section::Oscillators, 0.0f, "PWM", &percent},
    {LfoPitchModulationAmount, "LfoPitchModulationAmount", Section::Oscillators, 0.0f, "LFO Pitch Modulation",
     &percent},
    {PulseWidthModulationSource, "PulseWidthModulationSource", Section::Oscillators, 0.5f, "PWM Source",
     &pwmSourceType},
    {ChordModeRecord, "ChordModeRecord", Section::Oscillators, 0.0f, "Chord Record", &onOff},
    {ChordModeShift1, "ChordModeShift1", Section::Oscillators, 0.0f, "Chord Note 1", &chordNoteType},
    {ChordModeShift2, "ChordModeShift2", Section::Oscillators, 0.0f, "Chord Note 2", &chordNoteType},
    {ChordModeShift3, "ChordModeShift3", Section::Oscillators, 0.0f, "Chord Note 3", &chordNoteType},
    {VcfCutoff, "VcfCutoff", Section::Filter, 1.0f, "VCF Cutoff", &cutoffType},
    {VcfReso, "VcfReso", Section::Filter, 0.0f, "VCF Reso", &percent},
    {VcfKeyboardAmount, "VcfKeyboardAmount", Section::Filter, 0.0f, "VCF Kbd Amount", &percent},
    {VcfEnvAmount, "VcfEnvAmount", Section::Filter, 0.0f, "VCF Env Amount", &percent},
    {VcfLfoAmount, "VcfLfoAmount", Section::Filter, 0.0f, "VCF Lfo Amount", &percent},
    {VcfEnvInvert, "VcfEnvInvert", Section::Filter, 0.0f, "VCF Env Direction", &envDirectionType},
    {VcfVelocity, "VcfVelocity", Section::Filter, 0.0f, "VCF Velocity", &percent},
    {HpfFrequency, "HpfFrequency", Section::Filter, 0.0f, "HPF Cutoff", &highPassType},
    {VcaMode, "VcaMode", Section::Amplifier, 0.0f, "VCA Mode", &vcaModeType},
    {VcaVelocity, "VcaVelocity", Section::Amplifier, 0.0f, "VCA Velocity", &percent},
    {EnvAttack, "EnvAttack", Section::Envelope1, 0.1f, "Env1 Attack", &envelopeTimeType},
    {EnvDecay, "EnvDecay", Section::Envelope1, 0.5f, "Env1 Decay", &envelopeTimeType},
    {EnvSustain, "EnvSustain", Section::Envelope1, 1.0f, "Env1 Sustain", &percent},
    {EnvRelease, "EnvRelease", Section::Envelope1, 0.25f, "Env1 Release", &envelopeTimeType},
    {Env2Attack, "Env2Attack", Section::Envelope2, 0.1f, "Env2 Attack", &envelopeTimeType},
    {Env2Decay, "Env2Decay", Section::Envelope2, 0.5f, "Env2 Decay", &envelopeTimeType},
    {Env2Sustain, "Env2Sustain", Section::Envelope2, 1.0f, "Env2 Sustain", &percent},
    {Env2Release, "Env2Release", Section::Envelope2, 0.25f, "Env2 Release", &envelopeTimeType},
    {LfoShape, "LfoShape", Section::Lfo, 0.0f, "Lfo Shape", &lfoShapeType},
    {LfoSync, "LfoSync", Section::Lfo, 0.0f, "Lfo Sync", &onOff},
    {LfoResync, "LfoResync", Section::Lfo, 0.0f, "Lfo Resync", &onOff},
    {LfoSpeed, "LfoSpeed", Section::Lfo, 0.0f, "Lfo Speed", &rateType},
    {LfoDelay, "LfoDelay", Section::Lfo, 0.0f, "Lfo Delay", &lfoTimeType},
    {LfoRamp, "LfoRamp", Section::Lfo, 0.0f, "Lfo Ramp", &lfoTimeType},
    {LfoTriggerMode, "LfoTriggerMode", Section::Lfo, 0.0f, "Lfo Trigger Mode", &lfoTriggerModeType},
    {LfoTrigger, "LfoTrigger", Section::Lfo, 0.0f, "Lfo Trigger", &onOff},
    {ModWheelParameter, "ModWheelParameter", Section::Performance, 0.0f, "ModWheel", &percent},
    {PitchBendUpRange, "PitchBendUpRange", Section::Performance, 1.0f / 12.0f, "Pitch Bend Up", &bendRange},
    {PitchBendDownRange, "PitchBendDownRange", Section::Performance, 1.0f / 12.0f, "Pitch Bend Down",
     &bendRange},
    {ModWheelLfoDco, "ModWheelLfoDco", Section::Performance, 0.0f, "Lfo ModWheel DCO", &percent},
    {ModWheelLfoVcf, "ModWheelLfoVcf", Section::Performance, 0.0f, "Lfo ModWheel VCF", &percent},
    {PitchBendVcf, "PitchBendVcf", Section::Performance, 0.0f, "Pitch Bend VCF", &percent},
    {ChorusMode1, "ChorusMode1", Section::Chorus, 0.0f, "Chorus I", &onOff},
    {ChorusMode2, "ChorusMode2", Section::Chorus, 0.0f, "Chorus II", &onOff},
    {ChorusNoiseOnOff, "ChorusNoiseOnOff", Section::Chorus, 0.0f, "Chorus Noise", &onOff},
    {ChorusDryWetMix, "ChorusDryWetMix", Section::Chorus, 0.5f, "Chorus Dry/Wet Mix", &percent},
    {ArpeggiatorOnOff, "ArpeggiatorOnOff", Section::Arpeggiator, 0.0f, "Arpeggiator On", &onOff},
    {ArpeggiatorSync, "ArpeggiatorSync", Section::Arpeggiator, 1.0f, "Arpeggiator Sync", &onOff},
    {ArpeggiatorSpeed, "ArpeggiatorSpeed", Section::Arpeggiator, 0.7647059f, "Arpeggiator Speed", &rateType},
    {ArpeggiatorRange, "ArpeggiatorRange", Section::Arpeggiator, 0.0f, "Arpeggiator Range", &arpRangeType},
    {ArpeggiatorHold, "ArpeggiatorHold", Section::Arpeggiator, 0.0f, "Arpeggiator Hold", &onOff},
    {ArpeggiatorGate, "ArpeggiatorGate", Section::Arpeggiator, 0.5f, "Arpeggiator Gate", &percent},
    {ArpeggiatorMode, "ArpeggiatorMode", Section::Arpeggiator, 0.5f, "Arpeggiator Mode", &arpModeType},
    {FilterSaturation, "FilterSaturation", Section::Filter, 0.5f, "VCF Saturation", &percent},
    {FilterDrive, "FilterDrive", Section::Filter, 0.2f, "VCF Drive", &percent},
    {NoiseModel, "NoiseModel", Section::Oscillators, 0.0f, "Noise Type", &noiseModelType},
};

// Has to stay below the table. Objects of one source file are initialised in the order they are
// defined, so higher up this could read a row that isn't built yet.
const kxParameterInfo syncedLfoSpeed = variant(parameters[LfoSpeed], &synthDivisions.type);
// ArpeggiatorSync starts at 1, so the row's starting position of 0.7647059 applies to the
// divisions first and to the rate in Hz only once sync is switched off.
const kxParameterInfo syncedArpeggiatorSpeed = variant(parameters[ArpeggiatorSpeed], &synthDivisions.type);

}  // namespace Zel::H3M::J106
