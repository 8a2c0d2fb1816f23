/*
 * Describes the parameters of an H3Synth in a table and answers which type a parameter has at the
 * moment. addRows() goes through voicing, pitch, filter, envelopes, LFOs and matrix in the order
 * of the indices, on which presentType() and the synthesizer rely. Rows whose display depends on
 * another parameter, such as times that can follow the tempo, get variants, and presentType()
 * picks one from the present values. The types are constants at namespace scope because pointers
 * to them are handed out.
 */
#include "engine/instruments/classic/h3synth/H3SynthParameters.h"

#include "engine/core/Codes.h"
#include "engine/core/kxDSP.h"
#include "engine/modulation/Envelope.h"
#include "engine/modulation/EnvelopeTypes.h"
#include "engine/modulation/ModulationCodes.h"
#include "engine/modulation/ModulatorParams.h"
#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M::H3SynthParameter {

namespace {

using SharedTypes::doublePercent;
using SharedTypes::level;
using SharedTypes::levelTo12dB;
using SharedTypes::note;
using SharedTypes::onOff;
using SharedTypes::pan;
using SharedTypes::percent;

const kxParameterTypeInt fadeWidth{0, 127};
const kxParameterTypeInt velocity{1, 127};
const kxParameterTypeString offOrOn{"Off|On"};
const kxParameterTypeString monoMode{"Last|First|Lowest|Highest"};
const kxParameterTypeString keyPoly{"Any|1|2|3|4"};
const kxParameterTypeOff123 maxPoly{"Any", 0, 256, 10};
const kxParameterTypeString priority{"Low|Normal|High"};
const kxParameterTypeOff123 unisonVoices{"Off", 0, 8};
const kxParameterTypeSquared unisonDetune{0.0f, 100.0f, "%.1f", "cents"};
const H3EnvelopeTime seconds;
const H3EnvelopeTimeSync sixteenths;
// H3Synth::updatePitch() converts through the types of octave, semitones and cents, so a new range
// here changes the pitch of stored values and not just their display.
const kxParameterTypeInt octave{-4, 4, "%+d", "oct"};
const kxParameterTypeInt semitones{-12, 12, "%+d", "semi"};
const kxParameterTypeBiSquared cents{-100.0f, 100.0f, "%+.1f", "cents"};
const kxParameterTypeFloat pitchKeytrack{-100.0f, 300.0f, "%.2f", "%"};
// In the order of H3Synth's GlideMode, which takes the step as its number.
const kxParameterTypeString glideMode{"Off|Legato|On"};
const kxParameterTypeString filterMode{"OFF|LP24|LP18|LP12|LP6|BP24|BP12|HP24|HP12|EQ"};
// H3Synth::updateFilter() has its own constants for this range, so the two have to change
// together.
const kxParameterTypeExp cutoff{20.0f, 40000.0f, "Hz"};
const kxParameterTypeFloat bipolar{-100.0f, 100.0f, "%+.0f", "%"};
// The same knob read the other way round: 0.25 is -50 % in bipolar and 50 % here.
const kxParameterTypeFloat reversed{100.0f, -100.0f, "%.0f", "%"};
const kxParameterTypeSquared velocityRange{0.0f, 96.0f, "%.1f", "dB"};
const kxParameterTypeString velocityCurve{"Inverse|Linear|Normal|Squared|Cubed|dB"};
const kxParameterTypeExp overlap{0.001f, 1.0f, "s"};
const kxParameterTypeString lfoMode{"Ramp|Step"};
const kxParameterTypeString lfoTrigger{"Off|1st|On"};
const kxParameterTypeLfoRate lfoTime{0.0f, 10.0f, "s"};
// A destination's place in this list is the number that the matrix gets for it, so inserting one
// would renumber those after it.
const kxParameterTypeString destination{
    "-|Delay|Pitch|Cutoff|Reso|Amp|Pan|Filt Attack|Filt Hold|Filt Decay|Filt Release|"
    "Amp Attack|Amp Hold|Amp Decay|Amp Release|LFO 3 Rate|LFO 4 Rate|Bus A|Bus B|Detune"};

// One description serves both envelopes, with a default for each. The order is that of
// EnvelopeParams: addEnvelope() counts rows to compare them with it, and envelopeType() expects a
// segment's start level three rows above its curve and its end level one row below.
constexpr struct {
    const char* key;
    const char* name;
    const kxParameterType* type;
    float filterDefault;
    float ampDefault;
} envelopeRows[] = {
    {"InitLevel", "Init Level", &level, 0.0f, 0.0f},
    {"Attack", "Attack", &seconds, 0.0f, 0.0f},
    {"AttackVel", "Attack Vel", &bipolar, 0.5f, 0.5f},
    {"AttackCurve", "Attack Curve", &bipolar, 0.25f, 0.25f},
    {"AttackLevel", "Attack Level", &level, 1.0f, 1.0f},
    {"Hold", "Hold", &seconds, 0.0f, 0.0f},
    {"HoldVel", "Hold Vel", &bipolar, 0.5f, 0.5f},
    {"HoldCurve", "Hold Curve", &bipolar, 0.0f, 0.0f},
    {"HoldLevel", "Hold Level", &level, 1.0f, 1.0f},
    {"Decay", "Decay", &seconds, 0.5f, 0.5f},
    {"DecayVel", "Decay Vel", &bipolar, 0.5f, 0.5f},
    {"DecayCurve", "Decay Curve", &bipolar, 0.0f, 0.0f},
    {"Sustain", "Sustain Level", &level, 0.0f, 1.0f},
    {"SustainVel", "Sustain Vel", &bipolar, 0.5f, 0.5f},
    {"Release", "Release", &seconds, 0.25f, 0.158f},
    {"ReleaseVel", "Release Vel", &bipolar, 0.5f, 0.5f},
    {"ReleaseCurve", "Release Curve", &bipolar, 0.0f, 0.0f},
    {"ReleaseKey", "Release Key", &bipolar, 0.5f, 0.5f},
    {"EnvKeytrack", "Keytrack", &bipolar, 0.5f, 0.5f},
    {"VelSens", "Vel Sens", &velocityRange, 1.0f, 0.5f},
    {"VelCurve", "Vel Curve", &velocityCurve, 0.4f, 0.4f},
};

// These are displayed in reverse where their segment rises.
constexpr bool isSegmentCurve(int32_t parameter) {
    // The release curve is left out: the row after it is no level, so envelopeType() would have
    // nothing to compare.
    return parameter == EnvelopeParams::AttackCurve || parameter == EnvelopeParams::HoldCurve ||
           parameter == EnvelopeParams::DecayCurve;
}

void addVoicing(GeneratedTable& table) {
    table.add("MidiMute", "MIDI Mute", onOff, 0.0f, "Part receives MIDI events");
    table.add("KeyLow", "Key Range Low", note, 0.0f);
    table.add("KeyLowFade", "Key Fade Low", fadeWidth, 0.0f);
    table.add("KeyHigh", "Key Range High", note, 1.0f);
    table.add("KeyHighFade", "Key Fade High", fadeWidth, 0.0f);
    table.add("VelLow", "Vel Range Low", velocity, 0.0f);
    table.add("VelLowFade", "Vel Fade Low", fadeWidth, 0.0f);
    table.add("VelHigh", "Vel Range High", velocity, 1.0f);
    table.add("VelHighFade", "Vel Fade High", fadeWidth, 0.0f);
    table.add("Mono", "Mono", offOrOn, 0.0f);
    table.add("MonoMode", "Mono Mode", monoMode, 0.0f);
    table.add("Legato", "Legato", offOrOn, 0.0f, "Don't retrigger voice when playing mono legato");
    table.add("KeyPoly", "Key Poly", keyPoly, 0.0f, "Limit simultaneous voices per key");
    table.add("MaxPoly", "Max Poly", maxPoly, 0.0f, "Limit total voices used by part");
    table.add("Priority", "Priority", priority, 0.5f, "Low priority voices are stolen first");
    table.add("UnisonVoices", "Unison Voices", unisonVoices, 0.0f);
    table.add("UnisonDetune", "Unison Detune", unisonDetune, 0.5f);
    table.add("UnisonPan", "Unison Pan", percent, 0.5f);
    table.add("DelaySync", "Delay Sync", onOff, 0.0f, "Sync note-on delay time to tempo");
    table.add("Delay", "Delay", seconds, 0.0f, "Delay before voice starts playing");
    // Belongs to the row added just before it, the delay, whose type follows the Delay Sync
    // switch.
    table.addVariant(&sixteenths);
}

void addPitchAndFilter(GeneratedTable& table) {
    table.add("Octave", "Octave", octave, 0.5f);
    table.add("Semitones", "Semitones", semitones, 0.5f);
    table.add("Cents", "Fine Tune", cents, 0.5f);
    // The middle of -100 to 300 % is 100 %, the usual semitone per key.
    table.add("PitchKeytrack", "Keytrack", pitchKeytrack, 0.5f);
    table.add("PitchBend", "Pitch Bend", onOff, 1.0f, "Receive pitch bend (range specified in patch)");
    table.add("GlideMode", "Glide Mode", glideMode, 0.0f);
    table.add("GlideTime", "Glide Time", seconds, 0.25f);
    table.add("FilterMode", "Filter Mode", filterMode, 0.0f);
    table.add("Cutoff", "Cutoff", cutoff, 1.0f);
    table.add("Resonance", "Resonance", percent, 0.0f);
    table.add("FilterKeytrack", "Filter Keytrack", doublePercent, 0.5f);
    table.add("FilterRootKey", "Filter Keytrack Root", note, 0.475f, "Pivot point for filter keytracking");
    table.add("FilterVelSens", "Filter Vel Sens", bipolar, 0.5f);
    table.add("FilterEnvDepth", "Filt Env Depth", percent, 0.0f);
    table.add("FilterEnvInvert", "Filt Env Invert", onOff, 0.0f);
    table.add("FiltEnvOn", "Filt Env", onOff, 1.0f);
}

void addEnvelope(GeneratedTable& table, const std::string& stem) {
    const bool isFilter = stem == "Filt";
    for (int32_t parameter = 0; const auto& row : envelopeRows) {
        // The amp envelope's names go without a prefix, apart from its key tracking, since plain
        // Keytrack is already the name of the pitch's.
        const std::string prefix = isFilter || parameter == EnvelopeParams::EnvKeytrack ? stem + " Env " : "";
        table.add(stem + row.key, prefix + row.name, *row.type,
                  isFilter ? row.filterDefault : row.ampDefault);
        if (row.type == &seconds) table.addVariant(&sixteenths);
        // The count advances here, inside the condition, so this has to run for every row.
        if (isSegmentCurve(parameter++)) table.addVariant(&reversed);
    }
    // The switch follows the 21 rows above, at offset 21 from the first, where timeType() is sent
    // to look for it as EnvelopeParams::Sync.
    if (isFilter)
        table.add("FiltSync", "Filt Env Sync", onOff, 0.0f, "Sync filter envelope times to tempo");
    else
        table.add("AmpSync", "Amp Env Tempo Sync", onOff, 0.0f, "Sync amp envelope times to tempo");
}

void addLfo(GeneratedTable& table, const std::string& key, const std::string& name) {
    table.add(key + "On", name + " On", onOff, 1.0f);
    table.add(key + "Mode", name + " Mode", lfoMode, 0.0f);
    table.add(key + "Sync", name + " Sync", onOff, 0.0f);
    // The sync switch comes just ahead of the rate; presentType() finds it by the distance between
    // the two in ModulatorParams.
    table.add(key + "Rate", name + " Rate", *ModulatorParams::getRateType(false), 0.5f);
    table.addVariant(ModulatorParams::getRateType(true));
    table.add(key + "Trig", name + " Key Trig", lfoTrigger, 0.0f);
    table.add(key + "Delay", name + " Delay", lfoTime, 0.0f);
    table.add(key + "Fade", name + " Fade", lfoTime, 0.0f);
    table.add(key + "RandomRate", name + " Random Rate", percent, 0.0f);
    table.add(key + "RandomDepth", name + " Random Depth", doublePercent, 0.0f);
    table.add(key + "RandomStart", name + " Random Start", percent, 0.0f);
}

// The types of a row follow its modifier and its destination: a spare matrix is asked for them.
void addMatrixRow(GeneratedTable& table, const std::string& number) {
    using Row = ModMatrixRow;
    ModMatrix probe;
    table.add("ModSource" + number, "Source " + number, *probe.getParameterType(Row::Source), 0.0f);
    table.add("ModModifier" + number, "Modifier " + number, *probe.getParameterType(Row::Via), 0.0f);
    table.add("ModAmount" + number, "Amount " + number, *probe.getParameterType(Row::ViaParameter), 0.5f);
    // The amount's type depends on the function chosen as modifier, so the probe is set to one
    // after the other and asked again. This has to come before the destination is added, or the
    // variants would attach to that row.
    for (int32_t function = Row::Switch; function <= Row::PeakHold; ++function) {
        probe.setParameter(Row::Via, 0.0f, function);
        table.addVariant(probe.getParameterType(Row::ViaParameter));
    }
    table.add("ModDest" + number, "Dest " + number, destination, 0.0f);
    table.add("ModDepth" + number, "Depth " + number, *probe.getParameterType(Row::Amount), 0.5f);
    probe.setParameter(Row::Destination, 0.0f, ModDestination::pitch);
    table.addVariant(probe.getParameterType(Row::Amount));
}

const kxParameterType* timeType(const kxDSP& synth, int32_t syncSwitch) {
    return synth.getParameter(syncSwitch) >= 0.5f ? &sixteenths : &seconds;
}

const kxParameterType* envelopeType(const kxDSP& synth, int32_t first, int32_t index) {
    if (!isSegmentCurve(index - first)) return timeType(synth, first + EnvelopeParams::Sync);
    // For the attack curve, row 3, these are rows 0 and 4, the initial and the attack level. A
    // rise from 0 to 1 takes the reversed type; a fall or equal levels take the bipolar one.
    const float startLevel = synth.getParameter(index - 3), endLevel = synth.getParameter(index + 1);
    return endLevel > startLevel ? &reversed : &bipolar;
}

}  // namespace

// The order is the numbering: H3Synth::applyParameter() sorts indices by range, so a row that
// moves must move in the enumeration too. The filter envelope stands right before Level and the
// amp envelope right before Redamper, because those two mark where the ranges end.
void addRows(GeneratedTable& table) {
    table.add("Detune", "Detune", percent, 0.5f, "Oscillator detune");
    table.add("Shape", "Shape", percent, 0.0f, "Saw to Square wave");
    table.add("Sub", "Sub", percent, 0.0f, "Sub-oscillator mix");
    addVoicing(table);
    addPitchAndFilter(table);
    addEnvelope(table, "Filt");
    table.add("Level", "Level", levelTo12dB, 0.5f);
    table.add("Pan", "Pan", pan, 0.5f);
    addEnvelope(table, "Amp");
    table.add("Redamper", "Re-damper", onOff, 0.0f, "Sustain pedal makes release use decay time");
    table.add("Overlap", "Voice Mute Fadeout", overlap, 0.0f,
              "Fade-out time when a voice is stolen or muted");
    table.add("OneShot", "One-Shot", onOff, 0.0f, "Bypass Amp Env Sustain and Release phases");
    table.add("OneShotAbove", "One-Shot Above", note, 0.0f, "One-shot mode works above specified key");
    addLfo(table, "Mod3", "LFO3");
    addLfo(table, "Mod4", "LFO4");
    for (int32_t row = 1; row <= ModMatrix::rowCount; ++row) addMatrixRow(table, std::to_string(row));
    // These carry text or LFO data in place of a value and pass through setProperty() and
    // getProperty().
    table.addData("Mod3Name", ParameterGroup::text);
    table.addData("Mod3Data", 0);
    table.addData("Mod4Name", ParameterGroup::text);
    table.addData("Mod4Data", 0);
    table.addData("FiltEnvName", ParameterGroup::text);
    table.addData("AmpEnvName", ParameterGroup::text);
}

// Expects a row with variants, which getParameterInfo() checks first. The ranges are tested from
// the top down, so a lower bound is enough. Below the envelopes the delay alone has variants,
// hence the last line.
const kxParameterType* presentType(const kxDSP& synth, const ModMatrix& matrix, int32_t index) {
    if (index >= Matrix) return matrix.getParameterType(index - Matrix);
    if (index >= Lfo3) {
        // Serves both LFOs without asking which: the switch of LFO 4 is as far from its rate as
        // that of LFO 3.
        const int32_t syncSwitch = index - ModulatorParams::Rate + ModulatorParams::Sync;
        return ModulatorParams::getRateType(synth.getParameter(syncSwitch) >= 0.5f);
    }
    if (index >= FiltEnv) return envelopeType(synth, index >= AmpEnv ? AmpEnv : FiltEnv, index);
    return timeType(synth, DelaySync);
}

}  // namespace Zel::H3M::H3SynthParameter
