// Makes the programs that come with the plug-in from their texts, where it looks for them:
//   make_programs TEXTS CONTENT
#include <cstdio>
#include <cstdlib>
#include <map>

#include "plugin/processor/PluginWrapperBase.h"
#include "tools/content/ProgramText.h"

namespace {

// Empty when the text has errors, which it prints.
juce::MemoryBlock makeState(const juce::File& text) {
    Zel::PluginWrapperBase plugin;
    plugin.setNonRealtime(true);
    plugin.setRateAndBufferSizeDetails(48000.0, 2400);
    plugin.prepareToPlay(48000.0, 2400);
    const juce::StringArray errors = ProgramText::apply(text.loadFileAsString(), plugin);
    for (const juce::String& error : errors)
        std::fprintf(stderr, "%s: %s\n", text.getFullPathName().toRawUTF8(), error.toRawUTF8());
    juce::MemoryBlock state;
    if (errors.isEmpty()) plugin.getStateInformation(state);
    return state;
}

bool writePreset(const juce::File& file, const juce::MemoryBlock& state,
                 const juce::PluginDescription& plugin) {
    const std::span bytes(static_cast<const uint8_t*>(state.getData()), state.getSize());
    const Zel::PresetWriteResult result =
        Zel::writePresetFile(file, bytes, plugin, file.getFileNameWithoutExtension());
    if (result.code == 0) return true;
    std::fprintf(stderr, "%s: %s\n", file.getFullPathName().toRawUTF8(), result.message.toRawUTF8());
    return false;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "Use: make_programs TEXTS CONTENT\n");
        return 2;
    }
    const juce::File here = juce::File::getCurrentWorkingDirectory();
    ::setenv("KYT9_CONTENT", here.getChildFile(arguments[2]).getFullPathName().toRawUTF8(), 1);
    ::setenv("HOME", "/nonexistent", 1);  // states name the program that was there before: not the user's own

    const juce::ScopedJuceInitialiser_GUI juce;
    const juce::PluginDescription plugin = Zel::PluginWrapperBase().getPluginDescription();
    const juce::File folder = Zel::factoryPresetFolder(plugin);
    folder.deleteRecursively();

    std::map<juce::File, juce::MemoryBlock> presets;  // written at the end: the plug-in starts with the first
    bool isGood = true;
    for (const juce::File& text :
         here.getChildFile(arguments[1]).findChildFiles(juce::File::findFiles, false, "*.txt")) {
        juce::MemoryBlock& state = presets[folder.getChildFile(text.getFileNameWithoutExtension() + ".xpl")];
        state = makeState(text);
        isGood &= !state.isEmpty();
    }
    if (!isGood) return 1;
    folder.createDirectory();
    for (const auto& [file, state] : presets) isGood &= writePreset(file, state, plugin);
    return isGood ? 0 : 1;
}
