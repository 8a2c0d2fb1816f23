#pragma once

#include "plugin/facade/ContentFolders.h"
#include "plugin/facade/PresetList.h"

// A product of the second engine family takes its presets from that family's patch library instead of ".xpl"
// files. Kyt-9 is none of them.
namespace Zel {

constexpr int zimProductCode = 0x564F5251;  // 'VORQ'

bool isZimProductName(const juce::String& name);
juce::PluginDescription makeZimProductDescription(int productCode);

// What the product came with. No file when it has no content folder.
juce::File zimFactoryFolder(ContentFolderFinder& finder);
// Where all users of the machine keep the library. It is seeded when it is missing.
juce::File zimLibraryFolder(ContentFolderFinder& finder);

// Every patch of the library, in the library's own order. The first call imports the factory's patches.
PresetList buildZimPresetList(ContentFolderFinder& finder);
PresetList buildZimPresetList(const juce::File& factoryFolder, const juce::File& libraryFolder);

}  // namespace Zel
