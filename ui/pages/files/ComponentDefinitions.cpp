/*
 * Reads a file of component definitions from JSON, with a loader for each kind of nested object.
 * Definitions, components, actions and remappings carry version numbers, and members that a
 * version lacks keep their defaults. readComponentDefinitionsFile sets the folder before it
 * parses, because the imports of a version 1 file are rewritten relative to it. A failure throws
 * out of the whole read, so no half-filled result is returned.
 */
#include "ui/pages/files/ComponentDefinitions.h"

#include <filesystem>

#include "engine/util/WholeFile.h"
#include "plugin/facade/ContentFolders.h"
#include "plugin/facade/OutsideText.h"
#include "ui/values/JsonArchive.h"

namespace Zel {

namespace {

void loadHandleRemapping(JsonArchive& archive, HandleRemapping& remapping) {
    requireVersion(archive, 1);
    loadMap(archive, "map", remapping.table, loadString);
    // A value of "*" marks its key as a pattern. Such keys leave the table in a second loop, since
    // erasing an entry during this one would invalidate the iterator that stands on it.
    for (const auto& [key, value] : remapping.table)
        if (value == "*") remapping.addPattern(key);
    for (const auto& [pattern, fixedPart] : remapping.patterns) remapping.table.erase(pattern);
}

void loadHandleRemappingMember(JsonArchive& archive, HandleRemapping& remapping) {
    archive.loadObject("handle remapping", [&] { loadHandleRemapping(archive, remapping); });
}

void loadCustomComponentAction(JsonArchive& archive, CustomComponentDefinition::Action& action) {
    const uint32_t version = loadVersion(archive, 2);
    loadEnumByName(archive, "onAction", action.onAction);
    action.loadDescription(archive);
    // An action of version 1 has no remapping of its own, and its table stays empty.
    if (version != 1) loadHandleRemappingMember(archive, action.handleRemapping);
}

void loadComponentDefinition(JsonArchive& archive, ComponentDefinition& definition) {
    const uint32_t version = loadVersion(archive, 2);
    archive.loadObject("componentData", [&] {
        requireVersion(archive, 1);
        juce::String name, type;
        loadString(archive, "name", name);
        loadString(archive, "type", type);
        loadComponentData(archive, name, type, definition.data);
    });
    // In version 1 the map lies directly in the component's object, while version 2 gives it an
    // object of its own.
    if (version == 1)
        loadHandleRemapping(archive, definition.handleRemapping);
    else
        loadHandleRemappingMember(archive, definition.handleRemapping);
    archive.loadObject("bounds", [&] { loadBoundsData(archive, definition.bounds); });
}

// Version 1 names its imports relative to one fixed folder instead of its own.
void rebaseVersion1Imports(ComponentDefinitions& definitions) {
    if (definitions.importFiles.empty()) return;
    const juce::File base = pagesFolder().getChildFile("Program Edit/Plugin");
    for (juce::String& name : definitions.importFiles) {
        if (juce::File::isAbsolutePath(name)) continue;  // stays a name that is refused
        // For a file in the folder "Other" of the pages folder, "A/b.json" becomes "../Program
        // Edit/Plugin/A/b.json". The step is purely textual, so the import needn't exist yet.
        const auto relative = pathOf(base.getChildFile(name)).lexically_relative(pathOf(definitions.folder));
        name = decodeText(relative.string()).replaceCharacter('\\', '/');
    }
}

}  // namespace

// With "Lead" and "Lead*" taken, this gives "Lead**". The last name tried has 255 stars. The name
// isn't reserved: until the caller inserts it, another call gives the same one.
juce::String ComponentDefinitions::unusedName(juce::String name) const {
    for (int stars = 0; stars < 256; ++stars, name += "*")
        if (!localComponentDefinitions.contains(name)) return name;
    throw ComponentDefinitionsDataException();
}

void loadCustomComponentDefinition(JsonArchive& archive, const char* name,
                                   CustomComponentDefinition& definition) {
    archive.loadObject(name, [&] {
        const uint32_t version = loadVersion(archive, 3);
        loadObjectList(archive, "actions", definition.actions, loadCustomComponentAction);
        archive.loadObject("backgroundData", [&] {
            requireVersion(archive, 1);
            loadImageAndColour(archive, "focussed", definition.backgroundData.focussed);
            loadImageAndColour(archive, "unfocussed", definition.backgroundData.unfocussed);
        });
        archive.load("ignoreMousePresses", definition.ignoreMousePresses);
        // Version 1 leaves the data wheel flag at false, and versions 1 and 2 leave repeats at 1.
        // Reading a member that the version doesn't have would be an error in the file's terms, so
        // the version decides what is asked for.
        if (version >= 2) archive.load("disableCoarseDataWheel", definition.disableCoarseDataWheel);
        if (version >= 3) archive.loadOptional([&] { archive.load("repeats", definition.repeats); });
        loadObjectList(archive, "componentsData", definition.componentsData, loadComponentDefinition);
    });
}

void loadComponentDefinitions(JsonArchive& archive, const char* name, ComponentDefinitions& definitions) {
    archive.loadObject(name, [&] {
        const uint32_t version = loadVersion(archive, 2);
        loadStringList(archive, "importFiles", definitions.importFiles);
        loadMap(archive, "localComponentDefinitions", definitions.localComponentDefinitions,
                loadCustomComponentDefinition);
        // This has to wait until importFiles is loaded, as it rewrites those names in place.
        if (version == 1) rebaseVersion1Imports(definitions);
    });
}

ComponentDefinitions readComponentDefinitionsFile(const juce::File& file) {
    const std::optional<std::string> text = H3M::readWholeFile(pathOf(file), PageLimits::fileBytes);
    if (!text) throw ComponentDefinitionsDataException();
    ComponentDefinitions definitions;
    definitions.folder = file.getParentDirectory();
    JsonArchive archive(*text);
    loadComponentDefinitions(archive, "componentDefinitions", definitions);
    return definitions;
}

}  // namespace Zel
