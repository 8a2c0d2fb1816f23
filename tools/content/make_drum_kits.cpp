// Makes the kit files of the drum synthesizer from one text for each of its instruments:
//   make_drum_kits TEXTS CONTENT
//
// A text has these lines, with the keys and the plain values of engine/instruments/drums/DrumParameters.cpp:
//
//   Macro Tune: KFreq 30, MKtFreq 5   a knob of every model; it moves these by so many percent of their range
//   each way [Eighty]                          begins a model K: Freq = 50, Decay = 40          switches a
//   module on and sets values; the others keep their defaults # A comment.
//
// Before the first model, a module's line gives the values that the models start from. Every knob rests in
// the middle.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <stdexcept>
#include <vector>

#include "engine/instruments/drums/DrumKit.h"
#include "engine/util/LineScanner.h"
#include "engine/util/Numbers.h"

using namespace Zel::H3M;
using namespace Drum;

namespace {

using Values = std::array<float, parameterCount>;

struct Macro {
    std::string name;
    std::vector<std::pair<int32_t, float>> spans;  // by parameter
};

// Takes the text off up to the separator.
std::string_view takeUpTo(std::string_view& text, char separator) {
    const std::string_view item = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(item.size() + 1, text.size()));
    return trimmed(item);
}

int32_t indexOf(const std::string& key) {
    for (int32_t index = firstModuleParameter; index < parameterCount; ++index)
        if (key == parameterTable[index].key) return index;
    throw std::runtime_error("There is no " + key + ".");
}

bool isModuleOn(const Values& values, int32_t index) {
    return values[size_t(*(std::ranges::upper_bound(moduleStart, index) - 1))] > 0.5f;
}

void setValue(Values& values, int32_t index, std::string_view text) {
    const kxParameterType* type = parameterTable[index].type;
    for (const Module module : {MKt, MKt2})
        if (index == moduleStart[module] + Modal::Freq)
            type =
                modalFrequencyInfo(module, values[size_t(moduleStart[module] + Modal::FreqX10)] > 0.5f).type;
    const float value = values[size_t(index)] = type->parseText(text, 0.0f);
    const bool isTaken = type->getStepCount() > 0
                             ? type->formatValue(value) == text
                             : std::abs(type->toPlain(value) - parseFloat(text).value_or(NAN)) < 0.05f;
    if (!isTaken)
        throw std::runtime_error(parameterTable[index].key + (" can't be " + std::string(text) + "."));
}

Macro readMacro(std::string_view name, std::string_view targets) {
    Macro macro{std::string(name), {}};
    while (!targets.empty()) {
        std::string_view target = takeUpTo(targets, ',');
        const int32_t index = indexOf(std::string(takeUpTo(target, ' ')));
        macro.spans.emplace_back(index, parseFloat(target).value() / 100.0f);
    }
    return macro;
}

std::string number(float value) {
    return formatFixed(value, 7).string();
}

std::string soundFile(const Values& values) {
    std::string text;
    for (int32_t index = firstModuleParameter; index < parameterCount; ++index)
        if (isModuleOn(values, index))
            text += "Param " + std::to_string(index - firstModuleParameter) + ": " +
                    number(values[size_t(index)]) + "\n";
    return text;
}

// Minimum, maximum and curve. A value near an end of its range moves in one half of the knob's way only.
std::string rangeAround(float value, float span) {
    using Target = DrumMacro::Target;
    const auto range = [](float minimum, float maximum, int32_t curve) {
        return number(minimum) + "\t" + number(maximum) + "\t" + std::to_string(curve);
    };
    const float room = std::min({span, value, 1.0f - value});
    if (room >= span / 4.0f) return range(value - room, value + room, Target::Linear);
    return value < 0.5f ? range(value, std::min(value + span, 1.0f), Target::UpperHalf)
                        : range(std::max(value - span, 0.0f), value, Target::LowerHalf);
}

std::string macroFile(const Values& values, const std::vector<Macro>& macros) {
    std::string text = "ParamOffset\t" + std::to_string(firstModuleParameter - 1) + "\n";
    for (size_t knob = 0; knob < macros.size(); ++knob)
        for (const auto& [index, span] : macros[knob].spans)
            if (isModuleOn(values, index))
                text += "Macro\t" + std::to_string(knob) + "\tParam\t" +
                        std::to_string(index - firstModuleParameter) + "\t" +
                        rangeAround(values[size_t(index)], span) + "\tDef\t0.5\t" + macros[knob].name + "\n";
    for (const int32_t index : frequencyParameters)
        if (isModuleOn(values, index))
            return text + "Pitch\t" + std::to_string(index - firstModuleParameter) + "\n";
    return text;
}

struct KitText {
    KitText() {
        for (int32_t index = 0; index < parameterCount; ++index)
            common[size_t(index)] = parameterTable[index].defaultValue;
        for (int32_t module = 0; module < moduleCount; ++module) common[size_t(moduleStart[module])] = 0.0f;
    }

    void readLine(std::string_view line) {
        if (line.empty() || line.starts_with('#')) return;
        if (line.starts_with('[')) {
            model = &(models[std::string(line.substr(1, line.size() - 2))] = common);
            return;
        }
        const std::string head(takeUpTo(line, ':'));
        if (head.starts_with("Macro ")) return macros.push_back(readMacro(head.substr(6), line));
        if (model) (*model)[size_t(indexOf(head + "On"))] = 1.0f;
        while (!line.empty()) {
            std::string_view setting = takeUpTo(line, ',');
            const int32_t index = indexOf(head + std::string(takeUpTo(setting, '=')));
            setValue(model ? *model : common, index, trimmed(setting));
        }
    }

    Values common;
    std::map<std::string, Values> models;
    Values* model = nullptr;  // that is being read
    std::vector<Macro> macros;
};

void write(const std::filesystem::path& file, const std::string& text) {
    if (!(std::ofstream(file, std::ios::binary) << text << std::flush))
        throw std::runtime_error("Could not write " + file.string());
}

void makeKits(int32_t instrument, const std::filesystem::path& source, const std::filesystem::path& folder) {
    KitText text;
    std::ifstream lines(source);
    for (std::string line; std::getline(lines, line);) text.readLine(trimmed(line));
    std::filesystem::create_directories(folder);
    for (const std::string_view choice : modelInfo(instrument).type->getStrings()) {
        const std::string model(choice);
        if (!text.models.contains(model)) throw std::runtime_error("[" + model + "] is missing.");
        write(folder / (model + ".adss"), soundFile(text.models[model]));
        write(folder / (model + ".adsm"), macroFile(text.models[model], text.macros));
    }
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "Use: make_drum_kits TEXTS CONTENT\n");
        return 2;
    }
    const std::filesystem::path texts = arguments[1], content = arguments[2];
    for (int32_t instrument = 0; instrument < instrumentCount; ++instrument) {
        const std::string name(parameterTable[Instrument].type->getStrings()[size_t(instrument)]);
        const std::filesystem::path source = texts / (name + ".txt");
        try {
            makeKits(instrument, source, content / name);
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s: %s\n", source.c_str(), error.what());
            return 1;
        }
    }
    return 0;
}
