#include "engine/instruments/fm/VO6Parameters.h"

#include <deque>
#include <string>

#include "engine/parameters/SharedTypes.h"

namespace Zel::H3M::VO6 {

const kxParameterTypeExp Types::cutoff{20.0f, 20000.0f, "Hz"};
const kxParameterTypeInt Types::polyphony{1, 32};
const kxParameterTypeInt Types::sampleTune{-24, 24, "%+d", "semi", 12};
const kxParameterTypeString Types::playingMode{"Poly|Mono|Legato"};
const kxParameterTypeString Types::filterMode{"Off|LP12|LP24|BP12|HP12"};
const kxParameterTypeString Types::bus{"A|B|C"};
const kxParameterTypeString Types::source{
    "-|Macro 1|Macro 2|Macro 3|Macro 4|Macro 5|Macro 6|Macro 7|Macro 8|LFO 1|LFO 2|Filt Env|Velocity|Key|"
    "Mod Wheel|Pressure|Pitch Bend|Expression|Random"};
const kxParameterTypeString Types::destination{
    "-|Pitch|Op 1 Level|Op 2 Level|Op 3 Level|Op 4 Level|Feedback|Cutoff|Reso|Pan|Level|LFO 1 Rate|LFO 2 "
    "Rate|"
    "Sample Level"};

namespace {

const kxParameterTypeBiPercent biPercent;
const kxParameterTypeBiSquared cents{-100.0f, 100.0f, "%+.1f", "cent"};
const kxParameterTypePan pan;
const kxParameterTypedB level{6.0f};
const kxParameterTypeOnOff onOff;
const kxParameterTypeString noSample{"Off"};

constexpr float unityLevel = 0.7072f;  // 0 dB

struct Row {
    const char* key;
    const char* name;
    const kxParameterType* type;
    float defaultValue = 0.0f;
    int32_t flags = ParameterFlags::none;  // choices that have one are made while the voices are silent
};

constexpr Row macro{"Macro", "Macro ", &SharedTypes::percent};

constexpr Row mainRows[] = {
    {"Algorithm", "Algorithm", &FmTypes::algorithm, 0.0f, ParameterFlags::character},
    {"Feedback", "Feedback", &SharedTypes::percent},
    {"PlayMode", "Play Mode", &Types::playingMode},
    {"GlideTime", "Glide Time", &Types::glideTime},
    {"Polyphony", "Polyphony", &Types::polyphony, 15.0f / 31.0f},  // 16
    {"Level", "Level", &level, unityLevel},
};

constexpr Row operatorRows[operatorSize] = {
    {"Ratio", " Ratio", &FmTypes::ratio, 3.0f / 23.0f},  // 1
    {"Fine", " Fine", &cents, 0.5f},
    {"Level", " Level", &SharedTypes::percent},
    {"Vel", " Velocity", &SharedTypes::percent, 0.3f},
    {"Key", " Key Scale", &biPercent, 0.5f},
    {"Attack", " Attack", &FmTypes::stageTime},
    {"Decay", " Decay", &FmTypes::stageTime, 0.5f},
    {"Sustain", " Sustain", &SharedTypes::percent, 0.7f},
    {"Release", " Release", &FmTypes::stageTime, 0.25f},
    {"Pan", " Pan", &pan, 0.5f},
    {"Bus", " Bus", &Types::bus, 0.0f, ParameterFlags::routing},
};
constexpr float operatorLevels[OperatorBank::operatorCount] = {1.0f, 0.45f, 0.0f, 0.0f};

constexpr Row filterRows[] = {
    {"FiltMode", "Filter Mode", &Types::filterMode, 0.0f, ParameterFlags::character},
    {"FiltCutoff", "Cutoff", &Types::cutoff, 1.0f},
    {"FiltReso", "Resonance", &SharedTypes::percent},
    {"FiltKey", "Filter Keytrack", &SharedTypes::percent},
    {"FiltEnv", "Filter Env", &biPercent, 0.5f},
    {"FiltAttack", "Filter Attack", &FmTypes::stageTime},
    {"FiltDecay", "Filter Decay", &FmTypes::stageTime, 0.5f},
    {"FiltSustain", "Filter Sustain", &SharedTypes::percent, 0.5f},
    {"FiltRelease", "Filter Release", &FmTypes::stageTime, 0.25f},
};

constexpr Row lfoRows[lfoSize] = {
    {"Sync", " Sync", &onOff},
    {"Rate", " Rate", &SharedTypes::fastLfoRate, 0.5f},
    {"Shape", " Shape", &SharedTypes::lfoShape},
    {"Trig", " Trigger", &SharedTypes::triggerMode},
    {"Fade", " Fade", &SharedTypes::lfoFade, 0.5f},
};

constexpr Row sampleRows[] = {
    {"Sample", "Sample", &noSample},
    {"SampleLevel", "Sample Level", &level, unityLevel},
    {"SampleTune", "Sample Tune", &Types::sampleTune, 0.5f},
    {"SampleKey", "Sample Keytrack", &onOff, 1.0f},
    {"SampleVel", "Sample Velocity", &SharedTypes::percent, 0.5f},
    {"SampleBus", "Sample Bus", &Types::bus, 0.0f, ParameterFlags::routing},
};

constexpr Row modulationRows[modulationSize] = {
    {"Src", " Source", &Types::source, 0.0f, ParameterFlags::routing},
    {"Via", " Via", &Types::source, 0.0f, ParameterFlags::routing},
    {"Dest", " Destination", &Types::destination, 0.0f, ParameterFlags::routing},
    {"Depth", " Depth", &biPercent, 0.5f},
};

constexpr struct {
    const char* key;
    const char* name;
} slots[slotCount] = {
    {"FxA", "Bus A "}, {"FxB", "Bus B "}, {"FxC", "Bus C "}, {"FxM1", "Master 1 "}, {"FxM2", "Master 2 "}};
constexpr Row slotChoice{"Type", "Effect", &SlotEffects::choices};
constexpr Row slotValue{"P", "Value ", &SharedTypes::percent};  // until there is an effect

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
            kxParameterInfo{index, key, group, row.defaultValue, name, row.type, nullptr, row.flags});
    }

    std::deque<std::string> texts;
};

const Table table;

}  // namespace

const kxParameterInfo* const parameterTable = table.rows.data();

}  // namespace Zel::H3M::VO6
