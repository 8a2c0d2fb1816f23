/*
 * Works out where content, shared resources and the user's presets lie, from the environment, the
 * user's settings and the system's special folders. The content root is read anew on each call,
 * while ContentFolderFinder remembers the result for a product. Names from a product description
 * are made legal as file names before they become part of a path.
 */
#include "plugin/facade/ContentFolders.h"

#include "engine/util/WholeFile.h"
#include "plugin/facade/OutsideText.h"

namespace Zel {

namespace {

// The place of the content root in the user's settings, or nothing. Tests set the environment instead.
juce::String readHomePath() {
    // The environment goes before the stored setting.
    juce::String path = juce::SystemStats::getEnvironmentVariable("KYT9_CONTENT", {});
    if (path.isNotEmpty()) return path;
#if JUCE_WINDOWS
    return juce::WindowsRegistry::getValue("HKEY_CURRENT_USER\\Software\\Ovek\\RADEZU\\HomePath64");
#else
    const juce::File file = juce::File::getSpecialLocation(juce::File::userApplicationDataDirectory)
                                .getChildFile("Ovek/RADEZU/HomePath64");
    constexpr size_t longestPath = 4096;  // bytes
    // A file that can't be read counts as empty, and contentRoot then falls back. Trimming drops a
    // line end after the path.
    return decodeText(H3M::readWholeFile(pathOf(file), longestPath).value_or("")).trim();
#endif
}

bool holdsContent(const juce::File& folder) {
    // The extension must match exactly, so ".BIG" doesn't count.
    return !filesIn(folder, ".big").empty();
}

juce::File lookForContent(const juce::PluginDescription& product) {
    // The user's content root is searched before the shared place.
    const juce::File roots[] = {contentRoot(), sharedResourcesFolder().getParentDirectory()};
    for (const juce::File& root : roots) {
        juce::File folder = root.getChildFile(juce::File::createLegalFileName(product.manufacturerName))
                                .getChildFile(juce::File::createLegalFileName(product.descriptiveName));
        if (holdsContent(folder)) return folder;
    }
    // This last resort needs only to exist; it isn't searched for ".big" files.
    const juce::File folder = contentRoot().getChildFile("Content");
    return folder.isDirectory() ? folder : juce::File();
}

}  // namespace

juce::File contentRoot() {
    const juce::String path = readHomePath();
    // An empty or relative path fails this test too, and the folder of the plug-in's binary takes
    // its place.
    if (juce::File::isAbsolutePath(path)) return path;
    return juce::File::getSpecialLocation(juce::File::currentExecutableFile).getParentDirectory();
}

juce::File contentResourcesFolder() {
    return contentRoot().getChildFile("Resources");
}

juce::File pagesFolder() {
    return contentResourcesFolder().getChildFile("Pages");
}

juce::File sharedResourcesFolder() {
    return juce::File::getSpecialLocation(juce::File::commonApplicationDataDirectory)
        .getChildFile("Ovek/RADEZU/Resources");
}

juce::File ContentFolderFinder::find(const juce::PluginDescription& product) {
    // The line breaks keep the parts apart: without them "AB" and "C" would give the same key as
    // "A" and "BC".
    const juce::String key =
        juce::StringArray{product.isInstrument ? "Instrument" : "Effect", product.manufacturerName,
                          product.descriptiveName, product.pluginFormatName}
            .joinIntoString("\n");
    // Held during the search, so a second caller waits for the result instead of searching as
    // well.
    const std::lock_guard lock(mutex);
    const auto [place, isNew] = found.try_emplace(key);
    // A search without success is remembered too, as an empty file. Content installed later is not
    // noticed by this finder.
    if (isNew) place->second = lookForContent(product);
    return place->second;
}

juce::File findProductContentFolder(ContentFolderFinder& finder, const juce::PluginDescription& product) {
    return finder.find(product);
}

juce::File hostPresetFolder(PresetFolderKind kind, PresetRootKind rootKind, const juce::String& rootName,
                            const juce::PluginDescription& product, bool create) {
    // An enum can hold a number without a name, if one was cast to it; that gives no folder.
    if (rootKind != PresetRootKind::UserDocuments) return {};
    const char* const kindName = kind == PresetFolderKind::Instruments     ? "Instruments"
                                 : kind == PresetFolderKind::InsertEffects ? "Insert Effects"
                                                                           : "Plugin";
    // For the root name "Studio" and an insert effect "Echo" by "Maker": Studio/Plugin
    // Presets/Insert Effects/Maker Echo, in the documents folder.
    juce::File folder =
        juce::File::getSpecialLocation(juce::File::userDocumentsDirectory)
            .getChildFile(juce::File::createLegalFileName(rootName))
            .getChildFile("Plugin Presets")
            .getChildFile(kindName)
            .getChildFile(juce::File::createLegalFileName(product.manufacturerName + " " + product.name));
    // A folder that exists already counts as success. Without create, the result may name a folder
    // that doesn't exist.
    if (create && folder.createDirectory().failed()) return {};
    return folder;
}

}  // namespace Zel
