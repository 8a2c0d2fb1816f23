/*
 * Builds, once at start-up, the table that describes each parameter of the drum synthesizer: its
 * key, group, default, name and value type. The value types come first, then lists of rows for the
 * main parameters and for each kind of module, and the Table constructor joins these under the
 * modules' prefixes. A parameter's index is its place in the table, so the lists and the order in
 * which they are added must agree with the enums and moduleStart in the header. Some rows also
 * have altered copies, which the functions at the end hand out.
 */
#include "engine/instruments/drums/DrumParameters.h"

#include <deque>
#include <string>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M::Drum {

namespace {

// A time whose lowest values mean no glide.
class kxParameterTypeGlide final : public kxParameterTypeExp {
public:
    kxParameterTypeGlide() : kxParameterTypeExp(1.0f, 2000.0f, "ms", "%.0f") {}
    // The same limit as in DrumSynth::glides, so "Off" shows exactly when the time is too low for
    // a glide.
    ShortText formatValue(float x) const override {
        return x < 0.001f ? "Off" : kxParameterTypeExp::formatValue(x);
    }
    ShortText formatUnit(float x) const override {
        return x < 0.001f ? "" : kxParameterTypeExp::formatUnit(x);
    }
    float parseText(std::string_view text, float current) const override {
        if (text.starts_with("Off")) return 0.0f;
        // The fallback of -1 lies outside the range of values, so a negative result means that the
        // text couldn't be read and the current value stays.
        const float x = kxParameterTypeExp::parseText(text, -1.0f);
        return x < 0.0f ? current : std::max(x, 0.001f);  // a time is never "Off"
    }
};

using SharedTypes::biPercent;
using SharedTypes::onOff;
using SharedTypes::percent;
const kxParameterTypedB level(12.0f);
// DrumSettings computes with the plain values of many of these types, so a changed range alters
// the sound of existing patches, not just the display.
const kxParameterTypeFloat kickFrequency(30.0f, 80.0f, "%.0f", "Hz");
const kxParameterTypeFloat membraneFrequency(30.0f, 1000.0f, "%.0f", "Hz");
const kxParameterTypeFloat highMembraneFrequency(300.0f, 10000.0f, "%.0f", "Hz");
const kxParameterTypeFloat toneFrequency(100.0f, 4000.0f, "%.0f", "Hz");
const kxParameterTypeFloat upTo500Ms(0.0f, 500.0f, "%.0f", "ms");
const kxParameterTypeFloat upTo200Ms(0.0f, 200.0f, "%.0f", "ms");
const kxParameterTypeFloat upTo100Ms(0.0f, 100.0f, "%.0f", "ms");
const kxParameterTypeFloat upTo50Ms(0.0f, 50.0f, "%.0f", "ms");
const kxParameterTypeFloat upTo10Ms(0.0f, 10.0f, "%.2f", "ms");
const kxParameterTypeFloat toneRatio(1.0f, 20.0f, "%.2f", "");
// In microseconds, unlike the other times: kick9Params multiplies by 0.000001 where
// ModuleValues::seconds multiplies by 0.001.
const kxParameterTypeFloat noiseAttack(0.0f, 5000.0f, "%.0f", "us");
const kxParameterTypeExp modulatorRatio(0.125f, 100.0f, "*Freq", "%.3f");
const kxParameterTypeExp grainRate(2.0f, 1000.0f, "Hz", "%.2f");
const kxParameterTypeExp startFrequency(80.0f, 14000.0f, "Hz", "%.0f");
const kxParameterTypeExp fadeIn(0.1f, 500.0f, "ms", "%.1f");
// The milliseconds are for display and entry. DrumSettings derives the glide's coefficient from
// the raw value.
const kxParameterTypeGlide glide;

// The order is that of models below, and Kick must stay first because kickInstrument is 0.
const kxParameterTypeString instruments("Kick|Snare|Clap|Hi-Hat|Ride|Crash|Tom|Percussion");
// One list for each instrument, indexed by its step. Inserting a name shifts the steps of those
// after it.
const kxParameterTypeString models[instrumentCount] = {
    kxParameterTypeString("Eighty|Ninety|Driven 8|Hybrid|Trance|Natural A|Natural B|Hard 1|Hard 2|Clipped"),
    kxParameterTypeString("Eighty|Ninety|Natural|Ring|Comp A|Comp B|Bandpass"),
    kxParameterTypeString("Noise|Clap|Click"),
    kxParameterTypeString("Eighty|Noise|Ninety A|Ninety B|Electric|Complex|Bandpass"),
    kxParameterTypeString("Ninety|Eighty|Complex|Bandpass"),
    kxParameterTypeString("Eighty|Ninety|Noise|Complex|Bandpass"),
    kxParameterTypeString("Ninety|Natural|Eighty|Pitch"),
    kxParameterTypeString("Rim 9|Stick 8|Rim|Cowbell|Clave 8|Conga "
                          "8|Conga|Bongo|Tambourine|Shaker|Darbuka|Timpani|Tabla|FM Synth"),
};
// "None" takes step 0, so a target's macro index is its step less one: "Param 3" is step 3 and
// macro 2.
const kxParameterTypeString targets("None|Param 1|Param 2|Param 3|Param 4|Param 5|Param 6|Param 7|Param 8");
const kxParameterTypeString spectra("Kettle|Conga");
const kxParameterTypeString noiseGroups("Noise|OH909|RD909|4|5|6");
// grainParams casts the step straight to BandpassMode, so this order must be that of the enum.
const kxParameterTypeString filterModes("24LH R:L|24LH R:H|6L24H R:H|CLAP MD|2BP Mix|BP Mix");
// Cast to GrainEnvelope::Mode in the same way. DrumSettings::isRepeatable depends on the random
// mode being recognized.
const kxParameterTypeString grainModes("Count|Env-Rand|Env");
const kxParameterTypeString cymbals("808-1|808-2|808-3|808-4|808-5|909-CL|909-CR|8|9|10|11|12|13|14|15|");
// layerParams tests the raw value instead of the step: int(2.9 * value) is 2 from about 0.69 up,
// which takes in "Swing" at 1 but not "Clip" at 0.5.
const kxParameterTypeString clipModes("Normal|Clip|Swing");
// The place in the list matters: layerParams compares the step with 2, and layerEnvelope takes
// step 3 as the sign for a linear decay.
const kxParameterTypeString slopes("24|18|12|24db LIN-DEC");
// kick9Params reads this one as a raw value too. With four even steps "808" lies at 0.33, inside
// its window from 0.2 to 0.4, and the last two lie above 0.5.
const kxParameterTypeString nineModes("80old|808|909|90old");

// One parameter before it gets its index, group and prefix. The default is the raw value from 0 to
// 1, not a plain one.
struct Row {
    const char* key;  // in a module, what follows its prefix
    const kxParameterType* type;
    float defaultValue;
    const char* name = nullptr;  // null: the key
};

// Seventeen rows in the order of the enum Parameter, so that Instrument gets index 16 and the
// first module starts at 17.
const Row mainRows[] = {
    {"Model", &models[kickInstrument], 0.0f},
    {"Volume", &percent, 0.7f},
    {"Velo", &percent, 1.0f, "Velocity"},
    {"Velo2", &biPercent, 0.5f, "Velocity 2"},
    {"Velo2Target", &targets, 0.0f, "Velocity 2 Target"},
    {"Oneshot", &onOff, 1.0f, "One-Shot"},
    {"GlideTime", &glide, 0.3f, "Glide Time"},
    {"Chromatic", &onOff, 1.0f},
    {"Macro1", &percent, 0.5f, "Parameter 1"},
    {"Macro2", &percent, 0.5f, "Parameter 2"},
    {"Macro3", &percent, 0.5f, "Parameter 3"},
    {"Macro4", &percent, 0.5f, "Parameter 4"},
    {"Macro5", &percent, 0.5f, "Parameter 5"},
    {"Macro6", &percent, 0.5f, "Parameter 6"},
    {"Macro7", &percent, 0.5f, "Parameter 7"},
    {"Macro8", &percent, 0.5f, "Parameter 8"},
    {"Instrument", &instruments, 0.0f},
};

// Names are written out in full, since add puts the prefix before the key alone. The 28 rows fill
// indices 17 to 44.
const Row kickRows[] = {
    {"On", &onOff, 1.0f, "Kick On"},
    {"Level", &level, 0.7f, "Kick Level"},
    {"Hold", &upTo500Ms, 0.25f, "Kick Hold"},
    {"Decay", &percent, 0.5f, "Kick Decay"},
    {"Click", &percent, 0.0f},
    {"Freq", &kickFrequency, 0.3f, "Kick Freq"},
    {"StartFreq", &startFrequency, 1.0f, "Kick Start Pitch"},
    {"PitchSpeed", &percent, 0.5f, "Kick Pitch Speed"},
    {"PitchSpeedTweak", &percent, 1.0f},
    {"Attack", &percent, 0.6f, "Kick Attach"},
    {"Punch", &percent, 0.7f, "Kick Punch"},
    {"Rumble", &percent, 0.0f, "Kick Rumble"},
    {"Dist", &percent, 0.0f, "Kick Dist"},
    {"DistType", &onOff, 0.0f, "Kick Dist Alt"},
    {"Harm", &percent, 0.0f, "Kick Harm"},
    {"HarmTrack", &onOff, 0.0f, "Kick Harm Track"},
    {"HarmDecay", &percent, 0.3f, "Kick Harm Decay"},
    {"ClickNoizLev", &percent, 0.5f, "Kick Click-Noize Level"},
    {"ClickNoizStyle", &percent, 1.0f, "Kick Click-Noize Style"},
    {"ClickNoizFilt", &percent, 0.9f, "Kick Click-Noize Colour"},
    {"ClickNoizDec", &percent, 0.2f, "Kick Click-Noize Decay"},
    {"ClickNoizFiltDec", &percent, 0.5f, "Kick Click-Noize Filter Decay"},
    {"ClickNoizPitch", &percent, 0.5f, "Kick Click-Noize Tune"},
    {"Harm05", &percent, 0.0f},
    {"RumbleFadeIn", &upTo100Ms, 0.0f},
    {"StartDec", &upTo50Ms, 0.0f},
    {"Reserved4", &percent, 0.5f},
    {"Reserved5", &percent, 1.0f},
};

// Used for MKt and MKt2, 35 rows each. A name given here reaches the first of them only, because
// addTwin replaces it.
const Row modalRows[] = {
    {"On", &onOff, 0.0f},
    {"Level", &percent, 0.5f},
    {"Freq", &membraneFrequency, 0.1f},
    {"FreqX10", &onOff, 0.0f},
    {"Decay", &percent, 0.45f},
    {"Release", &percent, 0.5f},
    {"Attack", &upTo10Ms, 0.5f},
    {"Spike", &percent, 0.0f},
    {"SpikeDecay", &percent, 0.2f},
    {"HarmLevel", &percent, 0.8f},
    {"HarmDamp", &percent, 0.7f, "MKtHarmDecay"},
    {"HarmHigh", &percent, 0.7f},
    {"HarmWidth", &percent, 0.5f},
    {"Spectrum", &spectra, 0.0f},
    {"HarmonizeSpeed", &percent, 0.0f, "Harmonize Speed"},
    {"Pitch", &percent, 0.15f},
    {"PitchDecay", &percent, 0.3f},
    {"FM", &percent, 0.0f},
    {"FMModFreq", &modulatorRatio, 0.2f},
    {"FMModShape", &percent, 0.0f},
    {"FMDecay", &percent, 1.0f},
    {"FMModPitchTrack", &onOff, 0.0f},
    {"FM2", &percent, 0.0f},
    {"FM2ModFreq", &modulatorRatio, 0.2f},
    {"FM2ModShape", &percent, 0.0f},
    {"FM2Decay", &percent, 1.0f},
    {"FM2ModPitchTrack", &onOff, 0.0f},
    {"FM2ToFM1", &onOff, 0.0f},
    {"Dist", &percent, 0.0f},
    {"DistDecay", &percent, 1.0f},
    {"Hold", &upTo500Ms, 0.0f},
    {"Reserved2", &percent, 0.0f},
    {"Reserved3", &percent, 0.0f},
    {"Reserved4", &percent, 0.5f},
    {"Reserved5", &percent, 1.0f},
};

// Several defaults of 0.5 are neutral in grainParams: Tune gives a factor of 1, TweakVol a gain of
// 4 * 0.25 = 1, and Spike neither a spike nor a fade-in.
const Row grainRows[] = {
    {"On", &onOff, 0.0f},
    {"Level", &level, 0.5f},
    {"Width", &percent, 1.0f, "MGnLevel"},
    {"Hold", &upTo500Ms, 0.25f},
    {"Decay", &percent, 0.5f},
    {"Release", &percent, 0.5f},
    {"MidFreq", &percent, 0.5f},
    {"BandWidth", &percent, 1.0f},
    {"FilterReso", &percent, 0.0f},
    {"FilterDecay", &percent, 0.5f},
    {"FilterEnvDepth", &percent, 0.0f},
    {"GrainSmooth", &percent, 0.0f},
    {"GrainDecay", &percent, 0.5f},
    {"GrainSpeed", &grainRate, 1.0f},
    {"GrainSpeedVari", &percent, 0.5f},
    {"GrainSpeedEnvDepth", &percent, 0.0f},
    {"GrainSpeedDecay", &percent, 0.5f},
    {"Density", &percent, 1.0f},
    {"DensityEnvDepth", &percent, 0.0f},
    {"DensityDecay", &percent, 0.75f},
    {"Tune", &biPercent, 0.5f},
    {"AntiBoost", &percent, 0.0f},
    {"Unused", &percent, 0.3f},
    {"Spike", &percent, 0.5f},
    {"SpikeLen", &percent, 0.5f},
    {"Spektrum", &noiseGroups, 0.0f},
    {"Start", &upTo200Ms, 0.0f},
    {"Bandpass", &filterModes, 0.0f},
    {"TweakVol", &percent, 0.5f},
    {"GrainMode", &grainModes, 1.0f},
};

// Shared by the three MSm modules, 19 rows each, read from left to right. Tune and LevelTweak are
// neutral at 0.5, as in the grains.
const Row layerRows[] = {
    {"On", &onOff, 0.0f},           {"Sample", &cymbals, 0.0f},
    {"Tune", &biPercent, 0.5f},     {"Level", &level, 0.5f},
    {"FadeIn", &fadeIn, 0.0f},      {"Spike", &percent, 0.0f},
    {"SpikeDec", &percent, 0.5f},   {"Hold", &upTo500Ms, 0.5f},
    {"Decay", &percent, 0.5f},      {"HoldDecay", &percent, 0.5f},
    {"Release", &percent, 0.5f},    {"Width", &percent, 1.0f},
    {"FilterFreq", &percent, 0.0f}, {"FilterReso", &percent, 0.0f, "MSm2FilterReso"},
    {"LevelTweak", &percent, 0.5f}, {"Clip", &clipModes, 0.0f},
    {"ClipLPFreq", &percent, 0.0f}, {"ClipLPMode", &slopes, 1.0f},
    {"ClipLPReso", &percent, 1.0f},
};

// Freq2 and Freq3 are multiples of Freq1, not frequencies, so all three tones move when Freq1 is
// turned.
const Row tonesRows[] = {
    {"On", &onOff, 0.0f},
    {"Freq1", &toneFrequency, 0.0305f},
    {"Freq2", &toneRatio, 0.067f},
    {"Freq3", &toneRatio, 0.1865f},
    {"Att", &percent, 0.0f},
    {"Lev1", &percent, 0.51f},
    {"Lev2", &percent, 0.56f},
    {"Lev3", &percent, 0.7f},
    {"Dec1", &percent, 0.375f},
    {"Dec2", &percent, 0.345f},
    {"Dec3", &percent, 0.115f},
    {"Clip", &percent, 0.185f},
    {"LP", &percent, 0.67f},
    {"LinDec", &percent, 0.215f},
    {"HP", &percent, 0.5f},
    {"Noise", &percent, 0.0f},
    {"FadeIn", &percent, 0.0f},
    {"Flam", &percent, 0.0f},
    {"Freq05", &onOff, 0.0f},
    {"Reserved5", &percent, 1.0f},
    {"Reserved6", &percent, 0.5f, "MRmReserved5"},
    {"Reserved7", &percent, 0.5f},
};

// On by default like K, while the other modules start switched off. Its 28 rows end the table at
// index 281, one below parameterCount.
const Row kick9Rows[] = {
    {"On", &onOff, 1.0f},
    {"Level", &level, 0.7f},
    {"BodyLevel", &percent, 0.7f},
    {"Hold", &upTo500Ms, 0.25f},
    {"Decay", &percent, 0.5f},
    {"Freq", &kickFrequency, 0.3f},
    {"PostSatSoft", &percent, 0.1f},
    {"StartFreq", &startFrequency, 1.0f},
    {"PitchSpeed", &percent, 0.5f},
    {"PitchSpeedTweak", &percent, 1.0f},
    {"HiLev", &percent, 0.6f},
    {"MidLev", &percent, 0.7f},
    {"Sat", &percent, 0.5f},
    {"SatShape", &percent, 0.5f},
    {"NoiseLev", &percent, 0.5f},
    {"NoiseLP", &percent, 0.5f},
    {"NoiseReso", &percent, 0.2f},
    {"PostSat", &percent, 0.0f},
    {"NoiseDec", &percent, 0.5f},
    {"NoiseAtt", &noiseAttack, 0.4f},
    {"PulseLev", &percent, 0.5f},
    {"PulseDec", &percent, 0.5f},
    {"AttackFromStartFreq", &percent, 0.0f},
    {"StartPhase", &percent, 0.0f},
    {"Alpha", &percent, 0.5f},
    {"AlphaDec", &percent, 1.0f},
    {"NineMode", &nineModes, 1.0f},
    {"PostSatUnbalanced", &percent, 0.0f},
};

// Owns the rows and the strings that they point to. It is filled in its constructor and constant
// from then on, so pointers to its rows stay valid.
class Table {
public:
    // The calls follow the enum Module. Swapping two of them, or adding a row to a list without
    // moving moduleStart, would give later parameters the wrong description.
    Table() {
        add("", mainRows);
        add("K", kickRows);
        add("MKt", modalRows);
        add("MGn", grainRows);
        addTwin("MKt2", modalRows);
        addTwin("MGn2", grainRows);
        add("MSm1", layerRows);
        addTwin("MSm2", layerRows);
        addTwin("MSm3", layerRows);
        add("MRm", tonesRows);
        add("MK9", kick9Rows);
        // These corrections must follow the calls above: row finds a module only once it has been
        // added, and addTwin would overwrite the names.
        row(MKt2, Modal::HarmDamp).name = "MKt2HarmDecay";
        row(MKt2, Modal::Hold).name = "MKtHold";
        row(MGn2, Grain::Width).name = "MGn2Level";
        row(MSm3, Layer::ClipLPReso).name = "MSm31ClipLPReso";
        // The middle step, "Clip", for this layer alone.
        row(MSm3, Layer::Clip).defaultValue = 0.5f;

        // Copies of the finished Model row that differ only in their type, so index, key and
        // default are the same for every instrument.
        for (int32_t instrument = 0; instrument < instrumentCount; ++instrument)
            (modelRows[instrument] = rows[Model]).type = &models[instrument];
        // Place 0 is for MKt and place 1 for MKt2. The range is ten times that of the usual row,
        // 300 to 10000 Hz for 30 to 1000 Hz.
        for (const Module module : {MKt, MKt2})
            (highFrequencyRows[module == MKt2] = row(module, Modal::Freq)).type = &highMembraneFrequency;
        // Key and default stay, since patches are read before any macro has a target.
        for (int32_t macro = 0; macro < macroCount; ++macro) {
            // The assignment copies the row first, so the changes below leave the one in the table
            // as it was.
            kxParameterInfo& blank = blankMacroRows[macro] = rows[size_t(Macro1 + macro)];
            blank.name = blank.description = "";
            blank.type = &level;
            blank.flags = ParameterFlags::routing;
        }
    }

    // The place in the vector is the parameter's index. It may reallocate while it grows, so
    // nothing keeps a pointer into it before the constructor ends.
    std::vector<kxParameterInfo> rows;
    kxParameterInfo modelRows[instrumentCount], highFrequencyRows[2], blankMacroRows[macroCount];

private:
    void add(const std::string& prefix, std::span<const Row> source) {
        for (const Row& row : source) {
            // The row keeps this bare pointer, so the string must never move.
            const char* const key = keys.emplace_back(prefix + row.key).c_str();
            // The size before the push is the new row's index. Without a name of its own, the row
            // shares the key's characters.
            rows.push_back(
                {int32_t(rows.size()), key, group, row.defaultValue, row.name ? row.name : key, row.type});
        }
        // The main rows are group 0, so a module's group is its place in the enum plus one: K has
        // 1 and MK9 has 10.
        ++group;
    }
    // A twin shows its keys, whatever names the first of its kind has.
    void addTwin(const std::string& prefix, std::span<const Row> source) {
        add(prefix, source);
        // The last source.size() rows are those that add has just appended.
        for (kxParameterInfo& row : std::span(rows).last(source.size())) row.name = row.key;
    }
    // The same sum that DrumSettings uses: HarmDamp of MKt2 is 110 + 10 = 120.
    kxParameterInfo& row(Module module, int32_t parameter) {
        return rows[size_t(moduleStart[module] + parameter)];
    }

    // A deque, because its elements stay in place when it grows at the end. In a vector, short
    // strings would move with their characters and leave the keys of earlier rows dangling.
    std::deque<std::string> keys;
    uint32_t group = 0;
};

// Must stay below the types and lists and above parameterTable, as objects in one source file are
// initialized in the order of their definitions.
const Table table;

}  // namespace

// Set during dynamic initialization, so another source file's static initializers can't rely on
// it.
const kxParameterInfo* const parameterTable = table.rows.data();

// The index isn't checked: it must be from 0 to instrumentCount - 1.
const kxParameterInfo& modelInfo(int32_t instrument) {
    return table.modelRows[instrument];
}

// Any module other than MKt2 counts as MKt in the ten-times case, so callers must pass one of
// these two.
const kxParameterInfo& modalFrequencyInfo(Module module, bool isTimesTen) {
    return isTimesTen ? table.highFrequencyRows[module == MKt2]
                      : parameterTable[moduleStart[module] + Modal::Freq];
}

// The macro counts from 0 to 7. It isn't the parameter's index, which starts at Macro1.
const kxParameterInfo& blankMacroInfo(int32_t macro) {
    return table.blankMacroRows[macro];
}

}  // namespace Zel::H3M::Drum
