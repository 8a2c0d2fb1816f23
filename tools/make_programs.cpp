// Makes the programs that come with the plug-in from their texts, where it looks for them:
//   make_programs TEXTS CONTENT
#include <cstdio>
#include <cstdlib>
#include <map>

#include "plugin/processor/PluginWrapperBase.h"
#include "tools/ProgramText.h"

namespace {

// Nothing when the text has mistakes, which it prints.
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

// Answers what went wrong.
juce::String writePresets(const std::map<juce::String, juce::MemoryBlock>& states) {
    const juce::PluginDescription plugin = Zel::PluginWrapperBase().getPluginDescription();
    const juce::File folder = Zel::factoryPresetFolder(plugin);
    if (const juce::Result made = folder.createDirectory(); made.failed()) return made.getErrorMessage();
    for (const auto& [name, state] : states) {
        const juce::File file = folder.getChildFile(name + ".xpl");
        const std::span bytes(static_cast<const uint8_t*>(state.getData()), state.getSize());
        const Zel::PresetWriteResult written = Zel::writePresetFile(file, bytes, plugin, name);
        if (written.code != 0) return file.getFullPathName() + ": " + written.message;
    }
    return {};
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "Use: make_programs TEXTS CONTENT\n");
        return 2;
    }
    const juce::File here = juce::File::getCurrentWorkingDirectory();
    const juce::File content = here.getChildFile(arguments[2]), presets = content.getChildFile("Presets");
    // The plug-in starts with the first program that it finds, and its state names it: there must be none.
    presets.deleteRecursively();
    ::setenv("KYT9_CONTENT", content.getFullPathName().toRawUTF8(), 1);
    ::setenv("HOME", presets.getFullPathName().toRawUTF8(), 1);

    const juce::ScopedJuceInitialiser_GUI juce;
    std::map<juce::String, juce::MemoryBlock> states;
    bool isGood = true;
    for (const juce::File& text :
         here.getChildFile(arguments[1]).findChildFiles(juce::File::findFiles, false)) {
        juce::MemoryBlock& state = states[text.getFileNameWithoutExtension()];
        state = makeState(text);
        isGood &= !state.isEmpty();
    }
    if (!isGood) return 1;
    const juce::String error = writePresets(states);
    if (error.isNotEmpty()) std::fprintf(stderr, "%s\n", error.toRawUTF8());
    return error.isEmpty() ? 0 : 1;
}
