/*
 * Gathers the presets of a product into one list, a folder for each bank, and sorts it by bank and
 * name. Names and categories come from the file names alone; no preset is opened here. A product
 * with a patch library of its own leaves this path at the start and keeps that library's order.
 */
#include "plugin/facade/PresetList.h"

#include <algorithm>

#include "plugin/facade/ContentFolders.h"
#include "plugin/facade/OutsideText.h"
#include "plugin/facade/ZimPresetList.h"

namespace Zel {

namespace {

void addFolder(PresetList& list, const juce::File& folder, PresetListEntry::Kind kind,
               const juce::String& bank) {
    for (const juce::File& file : filesIn(folder, ".xpl")) {
        const juce::String name = decodeText(pathOf(file).stem().string());
        const juce::StringArray parts = juce::StringArray::fromTokens(name, "-", "");
        // Counted from the end: "Bass-Deep-Low tide" gives "Bass" and "Deep", while "Deep-Low
        // tide" asks for parts -1 and 0 and gets an empty text and "Deep". JUCE's array returns an
        // empty text for an index out of range.
        list.push_back({name, file, kind, bank, parts[parts.size() - 3], parts[parts.size() - 2]});
    }
}

}  // namespace

juce::File factoryPresetFolder(const juce::PluginDescription& product) {
    return contentRoot().getChildFile("Presets").getChildFile(product.name).getChildFile("Factory");
}

juce::File userPresetFolder(const juce::PluginDescription& product, bool create) {
    return hostPresetFolder(PresetFolderKind::Instruments, PresetRootKind::UserDocuments,
                            product.manufacturerName, product, create);
}

PresetList buildPresetList(const juce::PluginDescription& product) {
    if (isZimProductName(product.name)) {
        ContentFolderFinder finder;
        return buildZimPresetList(finder);
    }
    PresetList list;
    const juce::File factory = factoryPresetFolder(product);
    addFolder(list, factory, PresetListEntry::Factory, "Factory");
    for (const juce::File& folder : foldersIn(factory.getParentDirectory()))
        if (folder != factory)
            addFolder(list, folder, PresetListEntry::SubFolder,
                      decodeText(pathOf(folder).filename().string()));
    addFolder(list, userPresetFolder(product, false), PresetListEntry::User, "User");

    std::sort(list.begin(), list.end(), [](const PresetListEntry& a, const PresetListEntry& b) {
        // Natural order puts "Pad 2" before "Pad 10". The path decides between equal names, so the
        // order doesn't depend on how the folders are read.
        if (const int order = a.bank.compareNatural(b.bank)) return order < 0;
        if (const int order = a.name.compareNatural(b.name)) return order < 0;
        return a.file.getFullPathName() < b.file.getFullPathName();
    });
    return list;
}

}  // namespace Zel
