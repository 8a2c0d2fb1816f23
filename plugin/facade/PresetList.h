#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include <vector>

namespace Zel {

// A preset that a musician can choose.
struct PresetListEntry {
    enum Kind : int32_t { Factory, SubFolder, User };

    juce::String name;
    juce::File file;
    Kind kind = Factory;
    juce::String bank;  // "Factory", "User" or the sub-folder's name
    // From file names such as "Bass-Deep-Low tide.xpl"; empty when the name has fewer parts.
    juce::String category;
    juce::String subCategory;
};
using PresetList = std::vector<PresetListEntry>;

// All ".xpl" files of the product: those that came with it, in a folder for each bank, and the user's own.
PresetList buildPresetList(const juce::PluginDescription& product);

// The folder of the presets that came with the product, and that of the user's own.
juce::File factoryPresetFolder(const juce::PluginDescription& product);
juce::File userPresetFolder(const juce::PluginDescription& product, bool create);

}  // namespace Zel
