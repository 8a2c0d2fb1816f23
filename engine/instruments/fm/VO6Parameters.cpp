#include "engine/instruments/fm/VO6Parameters.h"

#include <algorithm>
#include <array>
#include <deque>
#include <string>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M::VO6 {

namespace {

constexpr std::string_view sourceNames =
    "-|Macro 1|Macro 2|Macro 3|Macro 4|Macro 5|Macro 6|Macro 7|Macro 8|LFO 1|LFO 2|Filt Env|Velocity|Key|"
    "Mod Wheel|Pressure|Pitch Bend|Expression|Random";
constexpr std::string_view destinationNames =
    "-|Pitch|Op 1 Level|Op 2 Level|Op 3 Level|Op 4 Level|Feedback|Cutoff|Reso|Pan|Level|LFO 1 Rate|"
    "LFO 2 Rate|Sample Level";
static_assert(std::ranges::count(sourceNames, '|') + 1 == sourceCount, "a name for each Source");
static_assert(std::ranges::count(destinationNames, '|') + 1 == destinationCount,
              "a name for each Destination");

}  // namespace

const kxParameterTypeExp Types::cutoff{20.0f, 20000.0f, "Hz"};
const kxParameterTypeInt Types::polyphony{1, 32};
const kxParameterTypeInt Types::sampleTune{-24, 24, "%+d", "semi", 12};
const kxParameterTypeString Types::playingMode{"Poly|Mono|Legato"};
const kxParameterTypeString Types::filterMode{"Off|LP12|LP24|BP12|HP12"};
const kxParameterTypeString Types::bus{"A|B|C"};
const kxParameterTypeString Types::source{sourceNames};
const kxParameterTypeString Types::destination{destinationNames};

namespace {

const kxParameterTypeBiSquared cents{-100.0f, 100.0f, "%+.1f", "cent"};
const kxParameterTypeString noSample{"Off"};

constexpr float unityLevel = 0.7072f;  // 0 dB

struct Row {
    const char* key;
    const char* name;
    const kxParameterType* type;
    const char* description;
    float defaultValue = 0.0f;
    int32_t flags = ParameterFlags::none;  // choices that have one are made while the voices are silent
};

constexpr Row macro{"Macro", "Macro ", &SharedTypes::percent,
                    "Moves whatever the modulation list connects it to"};

constexpr Row mainRows[] = {
    {"Algorithm", "Algorithm", &FmTypes::algorithm,
     "Which operators modulate which, and which of them you hear", 0.0f, ParameterFlags::character},
    {"Feedback", "Feedback", &SharedTypes::percent,
     "How much operator 4 modulates itself, from a sine to a saw"},
    {"PlayMode", "Play Mode", &Types::playingMode,
     "Chords, single notes, or single notes that flow into each other without a new attack"},
    {"GlideTime", "Glide Time", &Types::glideTime, "How long the pitch slides from one note to the next"},
    {"Polyphony", "Polyphony", &Types::polyphony, "How many notes can sound at once", 15.0f / 31.0f},  // 16
    {"Level", "Level", &SharedTypes::levelTo6dB, "Volume of the whole program", unityLevel},
};

constexpr Row operatorRows[operatorSize] = {
    {"Ratio", " Ratio", &FmTypes::ratio,
     "Pitch in relation to the key: whole numbers sound harmonic, the others like metal or glass",
     3.0f / 23.0f},  // 1
    {"Fine", " Fine", &cents, "Detunes the operator, so that it beats with the others", 0.5f},
    {"Level", " Level", &SharedTypes::percent,
     "Volume of an operator that you hear; of one that modulates, how much it brightens the others"},
    {"Vel", " Velocity", &SharedTypes::percent, "How much softly played notes reduce the level", 0.3f},
    {"Key", " Key Scale", &SharedTypes::biPercent,
     "Raises or lowers the level towards the high keys, and the other way towards the low ones", 0.5f},
    {"Attack", " Attack", &FmTypes::stageTime, "Time in which the level rises at the start of a note"},
    {"Decay", " Decay", &FmTypes::stageTime, "Time in which the level then falls to Sustain", 0.5f},
    {"Sustain", " Sustain", &SharedTypes::percent, "Level for as long as the key is held", 0.7f},
    {"Release", " Release", &FmTypes::stageTime, "Time in which the level fades once the key is up", 0.25f},
    {"Pan", " Pan", &SharedTypes::pan, "Places an operator that you hear between left and right", 0.5f},
    {"Bus", " Bus", &Types::bus, "The bus, and so the effect, that an operator that you hear plays through",
     0.0f, ParameterFlags::routing},
};
constexpr float operatorLevels[OperatorBank::operatorCount] = {1.0f, 0.45f, 0.0f, 0.0f};

constexpr Row filterRows[] = {
    {"FiltMode", "Filter Mode", &Types::filterMode,
     "Takes away the highs (LP), the lows (HP) or both (BP) of each note; 24 cuts more steeply than 12", 0.0f,
     ParameterFlags::character},
    {"FiltCutoff", "Cutoff", &Types::cutoff, "Frequency from which the filter cuts", 1.0f},
    {"FiltReso", "Resonance", &SharedTypes::percent, "Emphasises what lies around the cutoff"},
    {"FiltKey", "Filter Keytrack", &SharedTypes::percent,
     "How far the cutoff follows the keys, so that high notes stay as bright as low ones"},
    {"FiltEnv", "Filter Env", &SharedTypes::biPercent,
     "How far the filter's envelope moves the cutoff, up or down", 0.5f},
    {"FiltAttack", "Filter Attack", &FmTypes::stageTime,
     "Time in which the filter's envelope rises at the start of a note"},
    {"FiltDecay", "Filter Decay", &FmTypes::stageTime, "Time in which it then falls to Filter Sustain", 0.5f},
    {"FiltSustain", "Filter Sustain", &SharedTypes::percent,
     "Where the filter's envelope stays for as long as the key is held", 0.5f},
    {"FiltRelease", "Filter Release", &FmTypes::stageTime,
     "Time in which the filter's envelope falls back once the key is up", 0.25f},
};

constexpr Row lfoRows[lfoSize] = {
    {"Sync", " Sync", &SharedTypes::onOff, "Lets the LFO keep to the song's tempo"},
    {"Rate", " Rate", &SharedTypes::fastLfoRate,
     "Speed of the LFO, or the note value that it lasts when it is synced", 0.5f},
    {"Shape", " Shape", &SharedTypes::lfoShape, "The form of the LFO's movement"},
    {"Trig", " Trigger", &SharedTypes::triggerMode,
     "Whether the LFO runs on from note to note, keeps to the song's beats or starts anew"},
    {"Fade", " Fade", &SharedTypes::lfoFade,
     "Fades the LFO in after the start of a note (to the right) or out (to the left)", 0.5f},
};

constexpr Row sampleRows[] = {
    {"Sample", "Sample", &noSample,
     "A short recorded sound that notes begin with, such as a hammer or a breath"},
    {"SampleLevel", "Sample Level", &SharedTypes::levelTo6dB, "Volume of the recorded sound", unityLevel},
    {"SampleTune", "Sample Tune", &Types::sampleTune, "Transposes the recorded sound", 0.5f},
    {"SampleKey", "Sample Keytrack", &SharedTypes::onOff,
     "Whether the recorded sound follows the pitch of the keys, or is the same on each", 1.0f},
    {"SampleVel", "Sample Velocity", &SharedTypes::percent,
     "How much softly played notes reduce the volume of the recorded sound", 0.5f},
    {"SampleBus", "Sample Bus", &Types::bus,
     "The bus, and so the effect, that the recorded sound plays through", 0.0f, ParameterFlags::routing},
};

constexpr Row modulationRows[modulationSize] = {
    {"Src", " Source", &Types::source, "What moves the destination", 0.0f, ParameterFlags::routing},
    {"Via", " Via", &Types::source,
     "Scales the movement: with the mod wheel here, an LFO becomes a vibrato that the wheel brings in", 0.0f,
     ParameterFlags::routing},
    {"Dest", " Destination", &Types::destination, "What is moved", 0.0f, ParameterFlags::routing},
    {"Depth", " Depth", &SharedTypes::biPercent, "How far it is moved, up or down", 0.5f},
};

// What is new stands after all others: hosts know parameters by their place.
constexpr std::array<Row, 0> laterRows = {};

static_assert(std::size(mainRows) == Op1 - Algorithm && std::size(filterRows) == Lfo1 - FiltMode &&
                  std::size(sampleRows) == Mod1 - SampleChoice &&
                  std::size(laterRows) == parameterCount - LastFxValue - 1,
              "a row for each Parameter");

constexpr struct {
    const char* key;
    const char* name;
} slots[slotCount] = {
    {"FxA", "Bus A "}, {"FxB", "Bus B "}, {"FxC", "Bus C "}, {"FxM1", "Master 1 "}, {"FxM2", "Master 2 "}};
constexpr Row slotChoice{"Type", "Effect", &SlotEffects::choices,
                         "The effect in this place; a new one starts from its own defaults"};
constexpr Row slotValue{"P", "Value ", &SharedTypes::percent,
                        "A value of the effect"};  // until there is an effect

class Table {
public:
    enum Group : uint32_t { Macros = 1, Main, FirstOperator, Filter = 7, Lfos, Sample, Effects };

    Table() {
        for (int number = 1; number <= macroCount; ++number)
            add(Macros, macro, "", "", std::to_string(number), std::to_string(number));
        for (const Row& row : mainRows) add(Main, row);
        for (int index = 0; index < OperatorBank::operatorCount; ++index) {
            const std::string number = std::to_string(index + 1);
            for (const Row& row : operatorRows) {
                kxParameterInfo& info =
                    add(FirstOperator + uint32_t(index), row, "Op" + number, "Op " + number);
                if (&row == &operatorRows[FmSettings::Level]) info.defaultValue = operatorLevels[index];
            }
        }
        for (const Row& row : filterRows) add(Filter, row);
        for (const char* number : {"1", "2"})
            for (const Row& row : lfoRows)
                add(Lfos, row, std::string("Lfo") + number, std::string("LFO ") + number);
        for (const Row& row : sampleRows) add(Sample, row);
        for (int index = 1; index <= modulationCount; ++index)
            for (const Row& row : modulationRows)
                add(Macros, row, "Mod" + std::to_string(index), "Mod " + std::to_string(index));
        for (const auto& [key, name] : slots) {
            add(Effects, slotChoice, key, name);
            for (int value = 1; value <= EffectSlot::valueCount; ++value) {
                const std::string number = std::to_string(value);
                add(Effects, slotValue, key, name, (value < 10 ? "0" : "") + number, number);
            }
        }
        for (const Row& row : laterRows) add(Main, row);
    }

    std::vector<kxParameterInfo> rows;

private:
    kxParameterInfo& add(uint32_t group, const Row& row, const std::string& keyStart = "",
                         const std::string& nameStart = "", const std::string& keyEnd = "",
                         const std::string& nameEnd = "") {
        const char* const key = texts.emplace_back(keyStart + row.key + keyEnd).c_str();
        const char* const name = texts.emplace_back(nameStart + row.name + nameEnd).c_str();
        const auto index = int32_t(rows.size());
        return rows.emplace_back(
            kxParameterInfo{index, key, group, row.defaultValue, name, row.type, row.description, row.flags});
    }

    std::deque<std::string> texts;
};

const Table table;

}  // namespace

const kxParameterInfo* const parameterTable = table.rows.data();

bool isMacroUsed(const kxDSP& instrument, int32_t macro) {
    for (int32_t first = Mod1; first < FxA; first += modulationSize) {
        const auto reads = [&](int32_t parameter, const kxParameterTypeString& type) {
            return type.toStep(instrument.getParameter(first + parameter));
        };
        const int32_t source = reads(ModSource, Types::source), via = reads(ModVia, Types::source);
        const bool hasEffect = source != NoSource &&
                               reads(ModDestination, Types::destination) != NoDestination &&
                               instrument.getParameter(first + ModDepth) != 0.5f;
        if (hasEffect && (source == FromMacro1 + macro || via == FromMacro1 + macro)) return true;
    }
    return false;
}

bool isBusUsed(const kxDSP& instrument, int32_t bus) {
    const auto leadsThere = [&](int32_t choice) {
        return Types::bus.toStep(instrument.getParameter(choice)) == bus;
    };
    const int32_t algorithm = FmTypes::algorithm.toStep(instrument.getParameter(Algorithm));
    for (int32_t index = 0; index < OperatorBank::operatorCount; ++index)
        if ((fmAlgorithms[algorithm].carriers >> index & 1) && leadsThere(Op1 + index * operatorSize + Bus))
            return true;
    return instrument.getParameter(SampleChoice) > 0.0f && leadsThere(SampleBus);
}

}  // namespace Zel::H3M::VO6
