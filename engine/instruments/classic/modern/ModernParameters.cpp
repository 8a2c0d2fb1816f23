/*
 * Builds the table that describes the synthesiser's stored values, with key, shown name, type and
 * default, and answers which type applies when a parameter's meaning depends on another one. The
 * parameters lambda runs the add functions in sequence, and an entry's place in that sequence is
 * its index, so the sequence has to agree with the Parameter enum in the header. presentType reads
 * the controlling choices through kxDSP and returns the usual type or one of the variants
 * registered here. defaultsOfShape serves a change of shape from the same array that gives the
 * table its first shape values.
 */
#include "engine/instruments/classic/modern/ModernParameters.h"

#include "engine/blocks/modulators/Lfo.h"
#include "engine/blocks/modulators/RandomModulator.h"
#include "engine/core/kxDSP.h"
#include "engine/modulation/EnvelopeTypes.h"
#include "engine/parameters/SharedTypes.h"
#include "engine/util/Numbers.h"

namespace Zel::H3M {

ShortText kxParameterTypePhase::formatValue(float x) const {
    return x > fullCycle ? "Random" : formatNumber("%.0f deg", x * 360.0f * 1.010101f);
}

namespace Modern {

namespace P = Parameter;

// Stands outside the unnamed namespace because Settings::updateSound converts with it too. The
// table knows it only as the variant of SpikeEnvTime, whose usual type counts periods.
const kxParameterTypeExp spikeMilliseconds{1.0f, 100.0f, "ms", "%.0f"};
// The larger bound comes first, unlike in the other exponential types here, so the rate falls as
// the stored value rises. Turning the control up slows the glide, just as it does with a time.
const kxParameterTypeExp glideRate{99.0f, 0.01f, "", "%.2f oct/s"};

namespace {

using SharedTypes::biPercent;
using SharedTypes::doublePercent;
using SharedTypes::level;
using SharedTypes::levelTo6dB;
using SharedTypes::noChoice;
using SharedTypes::onOff;
using SharedTypes::percent;
using std::to_string;

// The range is symmetrical, so the default of 0.5 that the tunings and GlobalPitchShift use means
// no transposition.
const kxParameterTypeInt semitones{-48, 48, "%+d", nullptr, 12};
const kxParameterTypeFloat cents{-50.0f, 50.0f, "%.1f cents", ""};
const kxParameterTypePhase phase;
const kxParameterTypePan pan{128.0f};
const kxParameterTypeExp subLowpass{50.0f, 20000.0f, "", "%.0f Hz"};
const kxParameterTypeExp ringLowpass{100.0f, 20000.0f, "", "%.0f Hz"};
const kxParameterTypeFloat feedbackHighpass{20.0f, 1000.0f, "%.0f", "Hz"};
const kxParameterTypeExp cutoff{20.0f, 40000.0f, "Hz"};
const H3EnvelopeTime seconds;
const H3EnvelopeTime delaySeconds{5.0f};
const kxParameterTypeSquared slopeAttack{0.1f, 5000.0f, "%.0f", "ms"};
const kxParameterTypeExp spikePeriods{0.25f, 8.0f, " Periods", "%.2f"};
const kxParameterTypeInt stepNumber{1, 16};
const kxParameterTypeInt polyphony{2, 10};
const kxParameterTypeInt bendRange{0, 24, "%d", nullptr, 12};

// The position of a word, counted from 0, is the step by which shapes are compared: Pulse is 2,
// Waveshaper 9, Poly-Saw 12 and Tuned Noise 19. Inserting or moving a word shifts the ranges
// tested in presentType and defaultsOfShape and no longer fits the rows of shapeDefaults.
const kxParameterTypeString oscillatorShape{
    "Saw|Square|Pulse|Saw+Pulse 1|Saw*Pulse 2|Saw*Pulse 3|Saw*Pulse 4|Triangle|Sine|Waveshaper|3 OP FM|"
    "Formant|Poly-Saw|Poly-Square|Physical|Electric|Feedback|Additive|Organ|Tuned Noise"};
const kxParameterTypeString subShape{"Squr -1|Pulse -1|Squr -2|Pulse -2|Sine -1|Sine -2"};
const kxParameterTypeString noiseColour{"Pink|White|Blue|Violet"};
const kxParameterTypeString feedbackSource{"Filter 1|Filter 2|Post Mix"};
const kxParameterTypeString filter1Input{
    "None|Mixer|Mixer L|Mixer R|Filt 2 Out|Osc 1|Sub 1|Ring Mod|Noise|Osc 2|Sub 2"};
const kxParameterTypeString filter2Input{
    "None|Mixer|Mixer L|Mixer R|Filt 1 Out|Osc 1|Sub 1|Ring Mod|Noise|Osc 2|Sub 2"};
const kxParameterTypeString filter1Mode{
    "Ladder LP24 |Ladder LP18|Ladder LP12|Ladder LP6|Ladder HP24|Ladder HP12|Ladder BP24|Ladder BP12|"
    "Sallen LP12|Sallen HP6|SVF|Comb|Phaser|Bell Q1|Bell Q2|Bell Q4|Bell Q8|Inv Bell"};
// The ten Hybrid modes take steps 0 to 9 and the Sallen modes follow. firstSallenModeOfFilter2,
// which is 10, relies on that.
const kxParameterTypeString filter2Mode{
    "Hybrid LP24|Hybrid LP18|Hybrid LP12|Hybrid LP6|Hybrid BP12|Hybrid BP24|Hybrid HP24|Hybrid HP18|"
    "Hybrid HP12|Hybrid HP6|Sallen LP12|Sallen HP6"};
const kxParameterTypeString envelopeChoice{"Env1|Env2|Env3"};
// This list and sallenDistortion both have three words, so a stored Filter2DistMode means the same
// step under either, and Settings can pick one of its three knees by that step.
const kxParameterTypeString hybridDistortion{"Overdrive|Distort 1|Distort 2"};
const kxParameterTypeString sallenDistortion{"Soft|Medium|Hard"};
const kxParameterTypeString postSource{"Sine 1|Sine 2|RIng"};
const kxParameterTypeString spikeMode{"Time|Osc 1|Osc 2"};
const kxParameterTypeString source{
    "None|Macro1|Macro2|Macro3|Macro4|Env1|Env2|Env3|Slope Env|Spike Env|LFO1|LFO2|Mod LFO1|Mod LFO2|"
    "Random1|Random2|Velo|Key|Gate|Note-Alt|Wheel|AT|Expr|PolyPres|SoftPed|PitchBend|PitchBendAbs|CC 65|"
    "Seq Ctrl1|Seq Ctrl2|Seq Note|Seq Vel|Seq Gate"};
const kxParameterTypeString controlSource{
    "None|Macro1|Macro2|Macro3|Macro4|Velo|Key|Wheel|AT|Expr|Env 1|Env 2|Env 3|Slope|LFO 1|LFO 2|"
    "Mod LFO 1|Mod LFO 2"};
const kxParameterTypeString destination{
    "None|Amp|Pan|Pitch|Unison Detune|Unison Spread|Unison Delay|Cutoff|Cutoff 1|Cutoff 2|Filt1 Env|"
    "Filt2 Env|Reso 1|Reso 2|SVF Mode|SVF BPX|Filt1 Click|LFO1 Rate|LFO2 Rate|Mod LFO1 Rate|Mod LFO2 Rate|"
    "Rand 1 Rate|Rand 2 Rate|Osc1 Pitch|Osc1 P1|Osc1 P2|Osc1 P3|Osc1 P4|Osc1 P5|Osc1 P6|Osc2 Pitch|"
    "Osc2 P1|Osc2 P2|Osc2 P3|Osc2 P4|Osc2 P5|Osc2 P6|O2 FM|Osc1 Mix|Sub1 Mix|Ring Mix|Noise Mix|Osc2 Mix|"
    "Sub2 Mix|Filt Fdbk Mix|Osc1 Pan|Sub1 Pan|Ring Pan|Noise Pan|Osc2 Pan|Sub2 Pan|Filt Fdbk Pan|"
    "Filt Fdbk LP|Filt1 Mix|Filt2 Mix|Filt1 Pan|Filt2 Pan|Post Mix|Env 1 Att|Env 1 Dec|Env 1 Rel|"
    "Env 2 Att|Env 2 Dec|Env 2 Rel|Env 3 Att|Env 3 Dec|Env 3 Rel|Env 1 Del|Env 3 Del"};
const kxParameterTypeString polyMode{"Mono|Mono (Retr)|Poly"};
// GlideModeChoice in the header numbers these words in the same order. presentType depends on
// Seq-Legato being step 2.
const kxParameterTypeString glideMode{"Off|Legato|Seq-Legato|On"};
const kxParameterTypeString glideShape{"Log|Log+|Lin|Exp|'S'|'S'+"};
const kxParameterTypeString glideMax{"1|2|3|4|5|6|7|8|9|10|11|12|24|Max"};
const kxParameterTypeString glideTimeMode{"Time|Rate"};
const kxParameterTypeString oversampling{"Auto|1x|2x|4x"};
const kxParameterTypeString unisonVoices{"2|3|4|5|6|7|8|9|10|Smart"};
const kxParameterTypeString macroCaption{
    "--|Cutoff|Cutoff1|Cutoff2|Reso|Reso1|Reso2|Filt-Env|Hard|Soft|Punch|Hit|More|Less|Higher|Lower|Clean|"
    "Dirt|Width|Balance|Complex|Simplify|Harmony|Bright|Dark|Shape|Tune|Osc-Adj|Osc 1|Osc 2|Noise|Ring|"
    "Sub|Osc Mix|Osc Bal|Flam|Attack|Decay|Release|Dec/Rel|Length|Times|Env1|Env2|Env3|Spike|Slope|"
    "Pitch-Drop|Octaves|Voices|LFO|LFO1|LFO2|Mod|Mod 1|Mod 2|LFO-Rate|Rand|Detune|Thinner|PWM|Build-Up|"
    "Pump|Highpass|FM Depth|Filt Fdbk|Pan-Mod|Pan|Rate|Speed|Charact|Tone|HarmFreq|FM-Freq|Click|Adjust 1|"
    "Adjust 2|Adjust 3|Adjust 4|Custom 1|Custom 2|Custom 3|Custom 4|Destruct|Pitch-Mod|Jitter|Life|"
    "Mod-Len|F|G|H|I|J|K|L|M|N|P|Q|R|S|T|U|V|W|X|Y|Z|1|2|3|4"};

// A row holds P1 to P6 and then the Wide switch. The first nine shapes share two rows; from
// Waveshaper on, each shape has its own row in the order of oscillatorShape, which defaultsOfShape
// turns into a plain offset.
constexpr float shapeDefaults[][7] = {
    {1.0f, 0.5f, 0.0f, 0.5f, 0.0f, 0.0f, 0.0f},     // Saw, Square, Triangle, Sine
    {0.5f, 0.5f, 0.0f, 0.5f, 0.0f, 0.0f, 0.0f},     // the pulses
    {0.0f, 0.0f, 0.25f, 1.0f, 0.25f, 1.0f, 0.0f},   // Waveshaper
    {0.23f, 0.6f, 0.48f, 0.28f, 1.0f, 1.0f, 0.0f},  // 3 OP FM
    {0.5f, 0.0f, 1.0f, 0.0f, 0.0f, 0.0f, 0.0f},     // Formant
    {1.0f, 0.2f, 0.0f, 0.0f, 0.0f, 0.0f, 1.0f},     // Poly-Saw
    {1.0f, 0.2f, 0.0f, 0.0f, 0.0f, 0.0f, 1.0f},     // Poly-Square
    {0.1f, 0.5f, 0.9f, 0.4f, 0.75f, 0.0f, 0.0f},    // Physical
    {1.0f, 1.0f, 0.25f, 0.5f, 0.0f, 0.0f, 0.0f},    // Electric
    {0.5f, 0.5f, 0.5f, 0.75f, 1.0f, 1.0f, 0.0f},    // Feedback
    {0.0f, 0.5f, 0.0f, 0.5f, 0.0f, 0.5f, 0.0f},     // Additive
    {1.0f, 1.0f, 0.0f, 0.0f, 0.5f, 0.0f, 0.0f},     // Organ
    {1.0f, 1.0f, 0.0f, 0.0f, 0.5f, 0.5f, 1.0f},     // Tuned Noise
};

// The settings object is gone once this returns, so the pointer must refer to a type that outlives
// it. The answer is the one for default settings, and the table registers it as the variant beside
// the note values.
const kxParameterType* stepMilliseconds() {
    return StepModulatorSettings().getParameterType(StepModulatorSettings::FirstStepLength, false);
}

// The second oscillator has six more entries between InitPhase and P1, so P1 lies 5 places after
// Tune1 but 11 after Tune2. Code that treats both alike takes the places from oscillatorParameters
// rather than from a fixed distance.
void addOscillator(GeneratedTable& table, const std::string& n) {
    table.add("Tune" + n, "", semitones, 0.5f);
    table.add("Fine" + n, "", cents, 0.5f);
    table.add("PitchTrack" + n, "Pitch Track " + n, doublePercent, 0.5f);
    table.add("Shape" + n, "", oscillatorShape, 0.0f);
    table.add("InitPhase" + n, "", phase, 0.0f);
    // A variant belongs to the entry added just before it, so nothing may come between the two.
    // This one is what presentType returns for the shapes that offer no choice of start phase.
    table.addVariant(&noChoice);
    if (n == "2") {
        table.add("Sync2", "", onOff, 0.0f);
        table.add("SoftSync2", "", percent, 0.0f);
        table.add("FMOn2", "FM2On", onOff, 0.0f);
        table.add("FM2", "", percent, 0.0f);
        table.add("FMExp2", "", onOff, 0.0f);
        table.add("FM2Offset", "", percent, 0.0f);
    }
    // Both oscillators start as shape 0, Saw, so row 0 supplies the defaults. Its seventh value,
    // Wide, is left out because that switch sits among the mixer entries, where it has the same
    // default of 0.
    for (int i = 0; i < 6; ++i)
        table.add("O" + n + "_P" + to_string(i + 1), "", percent, shapeDefaults[0][i]);
}

void addOscillatorMix(GeneratedTable& table, const std::string& n, float defaultLevel) {
    table.add("Level" + n, "", levelTo6dB, defaultLevel);
    table.add("Pan" + n, "", pan, 0.5f);
    table.add("Wide" + n, "", onOff, 0.0f);
    table.add("Sub" + n, "", levelTo6dB, 0.0f);
    table.add("SubPan" + n, "", pan, 0.5f);
    table.add("SubLP" + n, "", subLowpass, 1.0f);
    table.add("SubShape" + n, "", subShape, 0.0f);
}

// The switches start on except for the filter feedback, but apart from oscillator 1 at 0.7 the
// channel levels start at 0. A fresh sound is therefore heard from oscillator 1 alone until
// another level is raised.
void addMixer(GeneratedTable& table) {
    table.add("Osc1On", "", onOff, 1.0f);
    table.add("Sub1On", "Sub11On", onOff, 1.0f);
    for (const char* key : {"NoiseOn", "RingOn", "Osc2On", "Sub2On"}) table.add(key, "", onOff, 1.0f);
    table.add("FiltFdbkOn", "", onOff, 0.0f);
    addOscillatorMix(table, "1", 0.7f);
    table.add("RingMod", "", levelTo6dB, 0.0f);
    table.add("RingPan", "", pan, 0.5f);
    table.add("RingModLP", "", ringLowpass, 1.0f);
    table.add("RingWide", "", onOff, 0.0f);
    table.add("Noise", "", levelTo6dB, 0.0f);
    table.add("NoisePan", "", pan, 0.5f);
    // Of the four colours, 0.67 falls on step 2, Blue.
    table.add("NoiseColour", "", noiseColour, 0.67f);
    table.add("NoiseStereo", "", onOff, 0.0f);
    addOscillatorMix(table, "2", 0.0f);
    table.add("FiltFdbk", "", levelTo6dB, 0.0f);
    table.add("FiltFdbkPan", "", pan, 0.5f);
    table.add("FiltFdbkFilt", "", feedbackSource, 1.0f);
    table.add("FiltFdbkInv", "", onOff, 1.0f);
    table.add("FiltFdbkHP", "", feedbackHighpass, 0.0f);
}

// Only filter 1 has the two SVF entries, InitClick and Analog, and only filter 2 has the
// distortion pair. Env is thus 6 places after Filter1Input but 4 after Filter2Input, so an offset
// found for one filter must not be used for the other.
void addFilter(GeneratedTable& table, const std::string& n) {
    const std::string stem = "Filter" + n;
    const bool isFirst = n == "1";
    // Eleven words span ten steps: 0.11 is 1.1 of them, so step 1, Mixer, and 0.44 is 4.4, so step
    // 4, Filt 1 Out. By default the filters therefore run in series.
    table.add(stem + "Input", "Filter1Input", isFirst ? filter1Input : filter2Input, isFirst ? 0.11f : 0.44f);
    table.add(stem + "Mode", "", isFirst ? filter1Mode : filter2Mode, 0.0f);
    table.add(stem + "Cutoff", "", cutoff, 1.0f);
    table.add(stem + "Reso", "", percent, 0.0f);
    if (isFirst) {
        table.add("Filter1SVFMode", "", percent, 0.0f);
        table.add("Filter1SVFBPX", "", percent, 0.0f);
    }
    table.add(stem + "Env", "", percent, 0.0f);
    table.add(stem + "EnvInv", "", onOff, 0.0f);
    table.add(stem + "EnvSel", "", envelopeChoice, 0.0f);
    table.add(stem + "KeyT", "", doublePercent, 0.0f);
    table.add(stem + "Vel", "", percent, 0.0f);
    if (isFirst) {
        table.add("Filter1InitClick", "", percent, 0.0f);
        table.add("Filter1Analog", "", onOff, 1.0f);
    } else {
        table.add("Filter2Dist", "", percent, 0.0f);
        table.add("Filter2DistMode", "", hybridDistortion, 0.0f);
        table.addVariant(&sallenDistortion);
    }
    table.add("FilterOut" + n, "", levelTo6dB, 0.7f);
}

void addOutput(GeneratedTable& table) {
    for (const char* key : {"Filt1On", "Filt2On", "PostOn"}) table.add(key, "", onOff, 1.0f);
    // Filter 1 starts silent at the output and filter 2 at 0.7. With the default series routing,
    // filter 1 is heard through filter 2 and not a second time beside it.
    table.add("Filter1Post", "", levelTo6dB, 0.0f);
    table.add("Filter1Pan", "", pan, 0.5f);
    table.add("Filter2Post", "", levelTo6dB, 0.7f);
    table.add("Filter2Pan", "", pan, 0.5f);
    table.add("PostSelect", "", postSource, 0.0f);
    table.add("PostLevel", "", levelTo6dB, 0.0f);
    table.add("VeloToAmp", "", percent, 0.0f);
    table.add("MasterVol", "", levelTo6dB, 0.7f);
    table.add("MixerDrive", "", percent, 0.0f);
    table.add("MixerDrivePost", "", onOff, 0.0f);
}

// Adds ten entries in the order of EnvelopeField, whose count is the distance between Env1, Env2
// and Env3. An entry added here but not in the enum would displace everything after it.
void addEnvelope(GeneratedTable& table, const std::string& stem, float defaultSustain) {
    table.add(stem + "Del", stem + " Delay", delaySeconds, 0.0f);
    table.add(stem + "Att", stem + " Attack", seconds, 0.0f);
    table.add(stem + "Hold", stem + " Hold", seconds, 0.0f);
    table.add(stem + "Dec", stem + " Decay", seconds, 0.5f);
    table.add(stem + "Sus", stem + " Sustain", level, defaultSustain);
    table.add(stem + "Fade", stem + " Fade", biPercent, 0.5f);
    table.add(stem + "Rel", stem + " Release", seconds, 0.25f);
    table.add(stem + "EnvKeytrack", stem + " Keytrack", percent, 0.0f);
    table.add(stem + "AttackVel", stem + " Vel 2 Att", percent, 0.0f);
    table.add(stem + "Curve", stem + " Curves", percent, 0.35f);
}

void addSlopeAndSpike(GeneratedTable& table) {
    table.add("SlopeInitLev", "", biPercent, 0.5f);
    table.add("SlopeAtt", "", slopeAttack, 0.0f);
    table.add("Slope1", "", biPercent, 0.5f);
    table.add("Slope2", "", biPercent, 0.5f);
    table.add("SpikeEnvMode", "", spikeMode, 0.0f);
    // The usual type counts periods, yet SpikeEnvMode starts at step 0, Time, so a fresh sound
    // shows this value through the milliseconds variant.
    table.add("SpikeEnvTime", "", spikePeriods, 0.5f);
    table.addVariant(&spikeMilliseconds);
}

void addStepModulator(GeneratedTable& table, const std::string& stem) {
    const auto add = [&](const std::string& key, const kxParameterType& type, float defaultValue,
                         const char* name = nullptr) {
        table.add(stem + key, stem + " " + (name ? name : key), type, defaultValue);
    };
    add("Preset", SharedTypes::stepShape, 0.04f);
    table.addVariant(&SharedTypes::pattern);
    add("Sync", onOff, 1.0f);
    // modulatorType copies the stored sync and continuous switches into spare settings before it
    // asks which speed type applies, so neither type can be told from the speed value itself.
    add("Speed", SharedTypes::steppedLfoRateModulation, 0.5f);
    table.addVariant(&SharedTypes::lfoRateModulation);
    add("SpeedCont", onOff, 1.0f);
    add("SpeedDrift", percent, 0.0f);
    add("TriggerMode", SharedTypes::triggerMode, 1.0f, "Mode");
    add("Smooth", percent, 0.0f);
    add("Fade", SharedTypes::lfoFade, 0.5f);
    add("NumSteps", stepNumber, 0.2f, "LoopEnd");
    add("LoopMode", SharedTypes::repeatCount, 0.0f, "Repeat");
    add("LoopStart", stepNumber, 0.0f);
    add("LoopEnd", stepNumber, 0.2f);
    // Each step adds a length and a shape after the twelve entries above, so sixteen steps make 12
    // + 2 * 16 = 44 entries. This total has to equal stepModulatorSize, from which Mod2 and all
    // later places are counted.
    for (int step = 1; step <= StepModulatorSettings::mostSteps; ++step) {
        add("Step" + to_string(step) + "Length", SharedTypes::noteValueShortFirst, 0.41f);
        table.addVariant(stepMilliseconds());
        add("Step" + to_string(step) + "Shape", SharedTypes::stepPattern, 0.0f);
    }
}

// The entries must stand in the order of the modulator's fields, since modulatorType and
// Settings::set take the distance from the start of the group as the field number. Global comes
// last, as the eighth.
void addRandom(GeneratedTable& table, const std::string& n) {
    const std::string stem = "Rand" + n;
    table.add(stem + "Mode", stem + " Mode", SharedTypes::timeMode, 0.0f);
    table.add(stem + "Polarity", stem + " Polarity", SharedTypes::polarity, 0.0f);
    table.add(stem + "Rate", stem + " Rate", SharedTypes::noteValueLongFirst, 0.5f);
    table.addVariant(&SharedTypes::fallingTime);
    table.add(stem + "Drift", stem + " Drift", percent, 0.0f);
    table.add(stem + "Decay", stem + " Decay", percent, 1.0f);
    table.add(stem + "Fade", stem + " Fade", SharedTypes::lfoFade, 0.5f);
    table.add(stem + "Smooth", stem + " Smnooth", percent, 0.1f);
    table.add(stem + "Global", "Random " + n + " Global", onOff, 0.0f);
}

// Here too an entry's distance from the start is its field number, and there are five, as lfoSize
// says. The usual rate type suits Sync being off by default, and the note values are the variant.
void addLfo(GeneratedTable& table, const std::string& stem) {
    table.add(stem + "Sync", stem + " Sync", onOff, 0.0f);
    table.add(stem + "Rate", stem + " Rate", SharedTypes::fastLfoRate, 0.5f);
    table.addVariant(&SharedTypes::noteValueLongFirst);
    table.add(stem + "Shape", stem + " Shape", SharedTypes::lfoShape, 1.0f);
    table.add(stem + "TriggerMode", stem + " Mode", SharedTypes::triggerMode, 1.0f);
    table.add(stem + "Fade", stem + " Fade", SharedTypes::lfoFade, 0.5f);
}

void addMatrix(GeneratedTable& table, const std::string& stem, const std::string& depthName) {
    // Entries go in column by column, so the rows of one kind lie side by side. The Depth of row 3
    // is 3 + 20 + 20 + 2 = 45 places from the start, which is 255 + 45 = 300 in the first matrix.
    // highestShown restarts the number in the name alone: with 10, row 11 is shown as 1 while its
    // key still ends in 11.
    const auto addColumn = [&](const char* key, const std::string& name, const kxParameterType& type,
                               float defaultValue, int highestShown = MatrixField::rows) {
        for (int row = 0; row < MatrixField::rows; ++row)
            table.add(stem + key + to_string(row + 1), name + to_string(row % highestShown + 1), type,
                      defaultValue);
    };
    for (const char* group : {"On1to5", "On6to10", "On11to20"})
        table.add(stem + group, "Mod On 1", onOff, 1.0f);
    addColumn("On", "Mod On ", onOff, 1.0f);
    addColumn("Src", "Mod Src ", source, 0.0f);
    addColumn("Depth", depthName, biPercent, 0.5f, 10);
    addColumn("Dst", "Mod Dst ", destination, 0.0f);
    addColumn("CtrlSrc", "Mod Ctrl Src ", controlSource, 0.0f);
    addColumn("CtrlMod", "Mod Ctrl Mod ", biPercent, 0.5f);
}

void addVoicing(GeneratedTable& table) {
    table.add("PolyMode", "Poly Mode", polyMode, 1.0f);
    table.add("GlideMode", "Glide Mode", glideMode, 0.0f);
    // Three types share this value: a time, a percentage in Seq-Legato, and octaves per second
    // when GlideTimeMode is Rate. presentType tests the glide mode first, so Seq-Legato wins over
    // Rate.
    table.add("GlideTime", "Glide Time", seconds, 0.25f);
    table.addVariant(&percent);
    table.addVariant(&glideRate);
    table.add("GlideShape", "Glide Shape", glideShape, 0.0f);
    table.addVariant(&noChoice);
    table.add("GlideMax", "Glide Max", glideMax, 1.0f);
    table.addVariant(&noChoice);
    table.add("GlideTimeMode", "Glide Time Mode", glideTimeMode, 0.0f);
    table.addVariant(&noChoice);
    table.add("Polyphonie", "", polyphony, 1.0f);
    table.add("BendRangeDown", "PW Range Down", bendRange, 0.5f);
    table.add("BendRangeUp", "PW Range Up", bendRange, 0.5f);
    table.add("GlobalPitchShift", "Global Pitch", semitones, 0.5f);
    table.add("Oversampling", "", oversampling, 0.0f);
    table.add("Unison", "", onOff, 0.0f);
    table.add("UnisonVoices", "Unison Voices", unisonVoices, 1.0f);
    table.add("UnisonDetune", "Unison Detune", percent, 0.25f);
    table.add("UnisonSpread", "Unison Spread", percent, 1.0f);
    table.add("UnisonDelay", "Unison Delay", percent, 0.0f);
    table.add("UniRandDelay", "Unison Rand Delay", percent, 0.0f);
    table.add("AutoRandPhase", "Auto Rand Phase", onOff, 1.0f);
}

// These are kept for editors and for stored sounds.
void addStoredOnly(GeneratedTable& table) {
    // number is a copy that counts up, so one call makes consecutive keys: nine defaults from 11
    // give Rsrvd11 to Rsrvd19. The key numbers jump between calls, but the places in the table do
    // not.
    const auto addReserved = [&](int number, std::initializer_list<float> defaults) {
        for (const float value : defaults) table.add("Rsrvd" + to_string(number++), "-", noChoice, value);
    };
    for (const std::string section : {"Osc", "Filter", "ModMat", "Env", "Rand", "Mod", "FX", "Seq"})
        table.add("Lock" + section, "Lock " + section, onOff, 0.0f);
    for (const char* key : {"Unused00", "Unused01"}) table.add(key, "-", percent, 0.0f);
    addReserved(11, {1.0f, 1.0f, 1.0f, 1.0f, 1.0f, 0.5f, 1.0f, 1.0f, 1.0f});
    addReserved(25, {0.5f, 0.5f, 1.0f, 1.0f});
    for (int n = 1; n <= 4; ++n) table.add("MacroName" + to_string(n), "", macroCaption, 0.0f);
    addReserved(34, {0.0f, 0.5f, 0.5f, 1.0f, 1.0f});
    // This brings the function to 8 + 2 + 9 + 4 + 4 + 5 + 8 = 40 entries. They take places 519 to
    // 558 and so fill the table up to Parameter::count, 559.
    addReserved(42, {0.0f, 0.0f, 0.0f, 0.5f, 0.5f, 1.0f, 1.0f, 1.0f});
}

// Converts with the entry's usual type and not its present one. That is enough for Shape,
// Filter2Mode, SpikeEnvMode and GlideMode, which have no variants; a choice that had them would
// have to go through presentType.
int32_t storedStep(const kxDSP& synth, int32_t index) {
    return parameters.data()[index].type->toStep(synth.getParameter(index));
}

// The audio thread owns the instrument's modulator settings, so spare ones are asked.
template <class ModulatorSettings>
ModulatorSettings withStored(const kxDSP& synth, int32_t first, std::initializer_list<int32_t> fields) {
    ModulatorSettings settings;
    // first is the place where the group starts. Fields that aren't listed keep their defaults, so
    // every field on which the wanted type depends has to be in the list, or the answer would
    // ignore what is stored.
    for (const int32_t field : fields) settings.setParameter(field, synth.getParameter(first + field));
    return settings;
}

// Expects a parameter with variants, because the groups are told apart by their lower bounds
// alone. In the LFO and random groups only Rate has variants, so subtracting the Rate field leads
// back to the start of the group: 251, the rate of LFO 2, gives 250.
const kxParameterType* modulatorType(const kxDSP& synth, int32_t index) {
    if (index >= P::Lfo1) {
        using S = LfoSettings;
        return withStored<S>(synth, index - S::Rate, {S::Sync}).getParameterType(S::Rate);
    }
    if (index >= P::Rand1) {
        using S = RandomModulatorSettings;
        return withStored<S>(synth, index - S::Rate, {S::Mode}).getParameterType(S::Rate);
    }
    using S = StepModulatorSettings;
    // A step modulator has several fields with variants, so the start can't be found by
    // subtracting one known field. It comes from the bounds of the two groups, and the rest of the
    // index is the field.
    const int32_t first = index >= P::Mod2 ? P::Mod2 : P::Mod1;
    return withStored<S>(synth, first, {S::Sync, S::SpeedContinuous}).getParameterType(index - first, false);
}

}  // namespace

// Has to stay below the types it uses, since objects in one source file are constructed from top
// to bottom and this lambda needs them ready. The static_assert in the header checks the numbers
// of the enum but not this sequence, so both have to be changed together.
const GeneratedTable parameters([](GeneratedTable& table) {
    for (int n = 1; n <= 4; ++n) table.add("Macro" + to_string(n), "Macro " + to_string(n), biPercent, 0.5f);
    for (const char* n : {"1", "2"}) addOscillator(table, n);
    addMixer(table);
    for (const char* n : {"1", "2"}) addFilter(table, n);
    addOutput(table);
    addEnvelope(table, "Env1", 0.0f);
    addEnvelope(table, "Env2", 1.0f);
    addEnvelope(table, "Env3", 0.0f);
    addSlopeAndSpike(table);
    for (const char* stem : {"Mod1", "Mod2"}) addStepModulator(table, stem);
    for (const char* n : {"1", "2"}) addRandom(table, n);
    for (const char* stem : {"LFO1", "LFO2"}) addLfo(table, stem);
    addMatrix(table, "MM", "MM Depth ");
    addMatrix(table, "MM2", "MM 2 Depth ");
    addVoicing(table);
    addStoredOnly(table);
});

// index has to be below Parameter::count. The cases cover parameters that depend on a single
// choice elsewhere in the sound, and the repeating modulator groups go to modulatorType. The
// answer holds only until the controlling value changes, so it has to be asked for again after
// that.
const kxParameterType* presentType(const kxDSP& synth, int32_t index) {
    const kxParameterType* const usual = parameters.data()[index].type;
    switch (index) {
        case P::InitPhase1:
        case P::InitPhase2: {
            const int32_t shape = storedStep(synth, index == P::InitPhase1 ? P::Shape1 : P::Shape2);
            return shape >= 12 && shape <= 15 ? &noChoice : usual;  // "Poly-Saw" to "Electric"
        }
        case P::Filter2DistMode:
            return storedStep(synth, P::Filter2Mode) >= firstSallenModeOfFilter2 ? &sallenDistortion : usual;
        case P::SpikeEnvTime:
            return storedStep(synth, P::SpikeEnvMode) == 0 ? &spikeMilliseconds : usual;
        case P::GlideTime:
            if (storedStep(synth, P::GlideMode) == GlideSeqLegato) return &percent;
            // GlideTimeMode has two words, Time and Rate, so a value above the middle means Rate.
            return synth.getParameter(P::GlideTimeMode) > 0.5f ? &glideRate : usual;
        case P::GlideShape:
        case P::GlideMax:
        case P::GlideTimeMode:
            return storedStep(synth, P::GlideMode) == GlideSeqLegato ? &noChoice : usual;
        default:
            return modulatorType(synth, index);
    }
}

// Shape 16, Feedback, gives row 16 - 9 + 2 = 9. Shapes 2 to 6 share row 1, while 0, 1, 7 and 8 use
// row 0. shape must not exceed 19, the last row's shape. The span refers to the constant array, so
// it stays valid after the call.
std::span<const float, 7> defaultsOfShape(int32_t shape) {
    constexpr int32_t firstModel = 9;
    if (shape >= firstModel) return shapeDefaults[shape - firstModel + 2];
    return shapeDefaults[shape >= 2 && shape <= 6 ? 1 : 0];
}

}  // namespace Modern

}  // namespace Zel::H3M
