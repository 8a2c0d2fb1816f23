#include "plugin/facade/PresetFile.h"

#include "engine/xml/XmlTree.h"
#include "plugin/facade/AudioPluginInstanceWithPresets.h"

namespace Zel {

juce::String getLoadStatusText(int code) {
    switch (LoadStatus(code)) {
        case LoadStatus::Valid:
            return "Valid";
        case LoadStatus::ParseError:
            return "Error parsing preset file";
        case LoadStatus::OtherPlugin:
            return "Preset not for selected plugin";
        case LoadStatus::InvalidData:
            return "Invalid data block";
        case LoadStatus::NewerVersion:
            return "File was saved with a newer version of the plugin";
        case LoadStatus::UnknownVersion:
            return "Version Unknown";
        case LoadStatus::ParameterMismatch:
            return "Param Mismatch";
        case LoadStatus::NotReady:
            return "Not ready";
    }
    return {};
}

LoadStatus loadPresetFile(const juce::File& file, AudioPluginInstanceWithPresets* processor) {
    if (!processor) return LoadStatus::NotReady;
    juce::MemoryBlock bytes;
    if (!file.loadFileAsData(bytes)) return LoadStatus::ParseError;
    const auto root = H3M::parseXml({static_cast<const char*>(bytes.getData()), bytes.getSize()});
    if (!root || !root->nameIs("PluginPreset")) return LoadStatus::ParseError;

    const H3M::H3XmlNode* const plugin = root->find("PLUGIN");
    const H3M::H3XmlNode* const id = plugin ? plugin->find("uniqueId") : nullptr;
    const int ownId = processor->getPluginDescription().uniqueId;
    if (!id || !id->text || juce::String(*id->text).getHexValue32() != ownId) return LoadStatus::OtherPlugin;

    const H3M::H3XmlNode* const state = root->find("State");
    juce::MemoryOutputStream block;
    if (!state || !state->text || !juce::Base64::convertFromBase64(block, *state->text))
        return LoadStatus::InvalidData;
    return processor->loadPresetState(
        {static_cast<const uint8_t*>(block.getData()), size_t(block.getDataSize())});
}

PresetWriteResult writePresetFile(const juce::File& file, std::span<const uint8_t> state,
                                  const juce::PluginDescription& plugin, const juce::String& name) {
    juce::XmlElement root("PluginPreset");
    root.setAttribute("formatVersion", "1");
    root.setAttribute("name", name);
    root.addChildElement(plugin.createXml().release());
    root.createNewChildElement("State")->addTextElement(juce::Base64::toBase64(state.data(), state.size()));

    // Written beside the old file first, which it then replaces atomically.
    const juce::TemporaryFile temporary(file, juce::TemporaryFile::useHiddenFile);
    if (!root.writeTo(temporary.getFile())) return {2, "File access failed"};
    if (!temporary.overwriteTargetFileWithTemporary()) return {1, "Failed to delete existing file"};
    return {};
}

}  // namespace Zel
