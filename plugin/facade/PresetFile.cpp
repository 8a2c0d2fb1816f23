/*
 * Turns a preset's state block into XML text and back, with the block in Base64 beside the
 * description of its plug-in. Loading checks from the outside in: the root element, then the
 * plug-in's id, then the encoding of the block. Only then does the processor get the bytes, and
 * its own verdict is the result. The element names written by one function are those the other
 * looks for, so they change together.
 */
#include "plugin/facade/PresetFile.h"

#include "engine/util/WholeFile.h"
#include "engine/xml/XmlTree.h"
#include "plugin/facade/AudioPluginInstanceWithPresets.h"
#include "plugin/facade/OutsideText.h"

namespace Zel {

namespace {
constexpr size_t maxPresetBytes = 16 << 20;  // far more than any preset needs
}

juce::String getLoadStatusText(int code) {
    // A number without an enumerator, such as 7 or 8, matches no case and falls through to the
    // empty text.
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
    const auto root = H3M::parseXml(H3M::readWholeFile(pathOf(file), maxPresetBytes).value_or(""));
    if (!root || !root->nameIs("PluginPreset")) return LoadStatus::ParseError;

    const H3M::H3XmlNode* const plugin = root->find("PLUGIN");
    const H3M::H3XmlNode* const id = plugin ? plugin->find("uniqueId") : nullptr;
    const int ownId = processor->getPluginDescription().uniqueId;
    // The id is hexadecimal text: "ff" is 255, and "80000000" becomes a negative int, as such an
    // id is in the description.
    if (!id || !id->text || juce::String(*id->text).getHexValue32() != ownId) return LoadStatus::OtherPlugin;

    const H3M::H3XmlNode* const state = root->find("State");
    juce::MemoryOutputStream block;
    if (!state || !state->text || !juce::Base64::convertFromBase64(block, *state->text))
        return LoadStatus::InvalidData;
    // The span points into the local block, so it holds only during this call.
    return processor->loadPresetState(
        {static_cast<const uint8_t*>(block.getData()), size_t(block.getDataSize())});
}

PresetWriteResult writePresetFile(const juce::File& file, std::span<const uint8_t> state,
                                  const juce::PluginDescription& plugin, const juce::String& name) {
    juce::XmlElement root("PluginPreset");
    root.setAttribute("formatVersion", "1");
    root.setAttribute("name", name);
    // The tree takes ownership of the released element and deletes it.
    root.addChildElement(plugin.createXml().release());
    root.createNewChildElement("State")->addTextElement(juce::Base64::toBase64(state.data(), state.size()));

    if (!H3M::replaceWholeFile(pathOf(file), root.toString().toStdString())) return {2, "File access failed"};
    return {};
}

}  // namespace Zel
