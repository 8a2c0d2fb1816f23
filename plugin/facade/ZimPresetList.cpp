/*
 * Describes the product of the second engine family, finds its folders and turns its patch library
 * into the preset list that other products build from files. The library folder is filled from the
 * factory folder before the library is read, since both are handed to it. Groups become banks and
 * categories stay categories, in the order in which the library holds them.
 */
#include "plugin/facade/ZimPresetList.h"

#include "plugin/facade/OutsideText.h"
#include "second_family/ZimLibrary.h"

namespace Zel {

namespace {

// Also names the library's folder and is what isZimProductName compares with, so a change here
// moves the library too.
constexpr const char* productName = "Quorvex Tonal";
constexpr const char* manufacturerName = "Halbrecken";

// Only a missing folder is seeded. What can't be copied is left out.
void seedZimLibraryFolder(const juce::File& factory, const juce::File& library) {
    // An existing folder ends this at once, so repeated calls don't overwrite what is in the
    // library.
    if (library.exists() || !library.createDirectory() || !factory.isDirectory()) return;
    factory.getChildFile("Tunings").copyDirectoryTo(library.getChildFile("Tunings"));
    for (const char* name : {"midiMapList", "0.mmap", "wreset.zim"})
        factory.getChildFile(name).copyFileTo(library.getChildFile(name));
}

std::string withSeparator(const juce::File& folder) {
    // No folder has to stay an empty text: with a separator added it would become "/", the root of
    // the file system.
    return folder == juce::File() ? ""
                                  : juce::File::addTrailingSeparator(folder.getFullPathName()).toStdString();
}

}  // namespace

bool isZimProductName(const juce::String& name) {
    return name == productName;
}

juce::PluginDescription makeZimProductDescription(int productCode) {
    juce::PluginDescription product;
    product.name = product.descriptiveName = productName;
    product.pluginFormatName = "DREX";
    // Any other code describes an effect under the same name.
    product.isInstrument = productCode == zimProductCode;
    product.category = product.isInstrument ? "Synth" : "Effect";
    product.manufacturerName = manufacturerName;
    product.fileOrIdentifier = "DREX:" + product.name.removeCharacters(" ");
    product.uniqueId = productCode;
    product.numInputChannels = product.numOutputChannels = 2;
    return product;
}

juce::File zimFactoryFolder(ContentFolderFinder& finder) {
    const juce::File content = findProductContentFolder(finder, makeZimProductDescription(zimProductCode));
    // An empty file is passed on as it is, because a child of it would no longer compare equal to
    // no file.
    return content == juce::File() ? content : content.getChildFile("QuorvexTonal");
}

juce::File zimLibraryFolder(ContentFolderFinder& finder) {
    juce::File folder = juce::File::getSpecialLocation(juce::File::commonApplicationDataDirectory)
                            .getChildFile(manufacturerName)
                            .getChildFile(productName);
    seedZimLibraryFolder(zimFactoryFolder(finder), folder);
    return folder;
}

PresetList buildZimPresetList(ContentFolderFinder& finder) {
    return buildZimPresetList(zimFactoryFolder(finder), zimLibraryFolder(finder));
}

PresetList buildZimPresetList(const juce::File& factoryFolder, const juce::File& libraryFolder) {
    // The folders may come straight from a caller. After zimLibraryFolder the library exists
    // already, and this does nothing.
    seedZimLibraryFolder(factoryFolder, libraryFolder);
    const ZimLibrary library(withSeparator(factoryFolder), withSeparator(libraryFolder),
                             char(juce::File::getSeparatorChar()));
    PresetList list;
    for (const ZimGroup& group : library.groups)
        for (const ZimCategory& category : group.categories)
            for (size_t position = 0; position < category.patches.size(); ++position)
                list.push_back({.name = decodeText(category.patchDisplayNames[position]),
                                .file = juce::File(juce::String(category.patches[position].path())),
                                .kind = PresetListEntry::Factory,
                                .bank = decodeText(group.displayName),
                                .category = decodeText(category.displayName),
                                .subCategory = {}});
    return list;
}

}  // namespace Zel
