// Sessions, presets and automation of earlier versions go on working. The files in fixtures/ are never
// changed, only added to. REWRITE_FIXTURES=1 adds what is new to the texts.
#include <gtest/gtest.h>

#include <charconv>
#include <map>
#include <set>

#include "engine/instruments/fm/SlotEffects.h"
#include "engine/instruments/fm/VO6Parameters.h"
#include "plugin/processor/PluginWrapperBase.h"
#include "tests/support/Folders.h"
#include "tests/support/PluginContent.h"

using namespace Zel;

namespace {

const juce::File fixtures(testFile("plugin/processor/fixtures"));

void expectSameText(const char* fixture, const std::string& present) {
    const juce::File file = fixtures.getChildFile(fixture);
    if (std::getenv("REWRITE_FIXTURES")) file.replaceWithText(present, false, false, "\n");
    EXPECT_EQ(present, file.loadFileAsString().toStdString())
        << "Saved songs need every line and its place. If this only adds to them, run it with "
           "REWRITE_FIXTURES=1 and commit "
        << fixture;
}

class Compatibility : public testing::Test {
protected:
    const juce::ScopedJuceInitialiser_GUI juce;
    PluginContent content;
    PluginWrapperBase plugin;

    SessionState read(const juce::MemoryBlock& bytes) const {
        return readSessionState({reinterpret_cast<const uint8_t*>(bytes.getData()), bytes.getSize()},
                                plugin.name, plugin.version)
            .state;
    }
};

}  // namespace

TEST_F(Compatibility, HostsFindEveryParameterWhereItWas) {
    std::string present;
    std::set<int> hostIds;  // hosts know a parameter by a number made of its key
    for (int index = 0; index < plugin.getParameters().size(); ++index) {
        char number[32] = {};
        std::to_chars(number, std::end(number), plugin.getParameters()[index]->getDefaultValue());
        const juce::String key = plugin.getHostedParameter(index)->getParameterID();
        present += key.toStdString() + " " + number + "\n";
        hostIds.insert(key.hashCode() & 0x7FFFFFFF);
    }
    expectSameText("parameters.txt", present);
    EXPECT_EQ(hostIds.size(), size_t(plugin.getParameters().size()));
}

// A line for each choice of an effect slot: its name, and its parameters in the order in which sounds keep
// their values. A parameter that is new goes to the end of its line.
TEST_F(Compatibility, EffectSlotsKeepTheirChoicesAndValuesInOrder) {
    std::string present;
    for (size_t type = 0; type < H3M::SlotEffects::typeCount; ++type) {
        present += H3M::SlotEffects::types[type].name;
        for (const H3M::kxParameterInfo& parameter : H3M::SlotEffects::describe()[type])
            present.append(" ").append(parameter.key);
        present += "\n";
    }
    expectSameText("slotEffects.txt", present);
}

// Sounds name what was chosen from a list. A name that is new may stand anywhere in its list; none changes.
TEST_F(Compatibility, ListsKeepTheNamesThatSoundsKnow) {
    std::map<std::string, std::set<std::string_view>> present;
    const auto add = [&](const std::string& key, const H3M::kxParameterInfo& parameter) {
        for (const std::string_view name : parameter.type->getStrings()) present[key].insert(name);
    };
    for (int32_t index = 0; index < H3M::VO6::parameterCount; ++index)
        if (!H3M::VO6::isInSlot(index))
            add(H3M::VO6::parameterTable[index].key, H3M::VO6::parameterTable[index]);
    for (size_t type = 0; type < H3M::SlotEffects::typeCount; ++type)
        for (const H3M::SlotEffects::Parameter& parameter : H3M::SlotEffects::describe()[type])
            if (!parameter.isDynamic)
                add(std::string(H3M::SlotEffects::types[type].name) + "." + parameter.key, parameter);
    std::string text;
    for (const auto& [key, names] : present) {
        text += key;
        for (const std::string_view name : names) text.append("|").append(name);
        text += "\n";
    }
    expectSameText("lists.txt", text);
}

TEST_F(Compatibility, ASoundKeepsItsChoicesWhenTheirListsGrow) {
    const auto parameter = [&](const std::string& key) -> juce::AudioProcessorParameter& {
        int index = 0;
        while (plugin.getHostedParameter(index)->getParameterID() != juce::String(key)) ++index;
        return *plugin.getParameters()[index];
    };
    // The values are those of lists that are longer than today's.
    SessionState state;
    const struct {
        std::string key, name;
    } choices[] = {{"Mod1Src", "LFO 2"},     {"Mod1Dest", "Cutoff"},     {"FiltMode", "LP24"},
                   {"PlayMode", "Legato"},   {"FxM1Type", "Compressor"}, {"Op2Bus", "B"},
                   {"FxAType", "Distortion"}};
    for (const auto& [key, name] : choices) {
        state.values.emplace_back(key, 0.01f);
        state.choices.emplace_back(key, name);
    }
    const std::vector<uint8_t> bytes = writeSessionState(state, plugin.name, plugin.version);
    plugin.setStateInformation(bytes.data(), int(bytes.size()));
    ASSERT_EQ(plugin.getLastLoadResult(), LoadStatus::Valid);
    for (const auto& [key, name] : choices)
        EXPECT_EQ(parameter(key).getValue(), parameter(key).getValueForText(name)) << key;
}

TEST_F(Compatibility, EverySessionAndPresetStillLoads) {
    for (const juce::File& file : fixtures.findChildFiles(juce::File::findFiles, false, "session-*.bin")) {
        juce::MemoryBlock bytes;
        ASSERT_TRUE(file.loadFileAsData(bytes));
        plugin.setStateInformation(bytes.getData(), int(bytes.getSize()));
        EXPECT_EQ(plugin.getLastLoadResult(), LoadStatus::Valid) << file.getFileName();
        EXPECT_EQ(plugin.getCurrentPreset().name, "Old friend");
        const SessionState saved = read(bytes);
        plugin.getStateInformation(bytes);
        const SessionState present = read(bytes);
        std::map<std::string, float> values(present.values.begin(), present.values.end());
        std::map<std::string, std::string> names(present.choices.begin(), present.choices.end());
        const std::map<std::string, std::string> savedNames(saved.choices.begin(), saved.choices.end());
        for (const auto& [key, value] : saved.values)
            if (const auto name = savedNames.find(key); name != savedNames.end())
                EXPECT_EQ(names[key], name->second) << key;  // its value moves when its list grows
            else
                EXPECT_EQ(values[key], value) << key;
    }
    for (const juce::File& file : fixtures.findChildFiles(juce::File::findFiles, false, "preset-*.xpl"))
        EXPECT_EQ(loadPresetFile(file, &plugin), LoadStatus::Valid) << file.getFileName();
}

TEST_F(Compatibility, ASoundKeepsItsSampleWhenThereAreMore) {
    const auto sampleOf = [](PluginWrapperBase& plugin) -> juce::AudioProcessorParameter& {
        return *plugin.getParameters()[H3M::VO6::SampleChoice];
    };
    juce::MemoryBlock state;
    content.folder.write("content/Attacks/list.txt", "Hammer|Pick");
    {
        PluginWrapperBase earlier;
        sampleOf(earlier).setValue(sampleOf(earlier).getValueForText("Hammer"));
        earlier.getStateInformation(state);
    }
    content.folder.write("content/Attacks/list.txt", "Bow|Hammer|Pick|Tine");
    PluginWrapperBase later;
    later.setStateInformation(state.getData(), int(state.getSize()));
    EXPECT_EQ(sampleOf(later).getCurrentValueAsText().trim(), "Hammer");
}
