#include "ui/pages/files/MergedDefinitions.h"

#include <set>

#include "ui/assets/NamedFiles.h"

namespace Zel {

namespace {

class DefinitionsMerger {
public:
    void add(const std::shared_ptr<const ComponentDefinitions>& file) {
        for (const auto& [name, definition] : file->localComponentDefinitions)
            merged.try_emplace(name, MergedDefinition{{file, &definition}, file->folder});
        for (const juce::String& name : file->importFiles)
            if (const auto imported = readOnce(resolveFileName(file->folder, name))) add(imported);
    }

    MergedDefinitions merged;

private:
    std::shared_ptr<const ComponentDefinitions> readOnce(const juce::File& file) {
        if (visited.size() >= PageLimits::importedFiles) return nullptr;
        std::error_code error;
        const std::filesystem::path path = std::filesystem::canonical(pathOf(file), error);
        if (error || !visited.insert(path).second) return nullptr;
        try {
            return std::make_shared<ComponentDefinitions>(readComponentDefinitionsFile(file));
        } catch (const std::exception&) {
            return nullptr;
        }
    }

    std::set<std::filesystem::path> visited;
};

}  // namespace

MergedDefinitions mergeDefinitions(const std::shared_ptr<const ComponentDefinitions>& page) {
    DefinitionsMerger merger;
    merger.add(page);
    return std::move(merger.merged);
}

void ControlCounter::addTab(const juce::String& componentName) {
    controls += measure(componentName, 0).controls;
    if (controls > PageLimits::controls) hasExceededLimits = true;
}

ControlCounter::Extent ControlCounter::measure(const juce::String& typeName, size_t levelsAbove) {
    const auto found = definitions.find(typeName);
    if (found == definitions.end()) return {};
    if (levelsAbove >= PageLimits::nestedDefinitions) hasExceededLimits = true;
    if (hasExceededLimits) return {};

    const CustomComponentDefinition* definition = found->second.definition.get();
    if (!measured.contains(definition)) measured.emplace(definition, measure(*definition, levelsAbove));
    const Extent extent = measured.at(definition);
    if (extent.controls > PageLimits::controls || levelsAbove + extent.levels > PageLimits::nestedDefinitions)
        hasExceededLimits = true;
    return hasExceededLimits ? Extent() : extent;
}

ControlCounter::Extent ControlCounter::measure(const CustomComponentDefinition& definition,
                                               size_t levelsAbove) {
    Extent children{0, 0};
    for (const ComponentDefinition& child : definition.componentsData) {
        const auto* custom = std::get_if<CustomComponentData>(&child.data);
        const Extent extent = custom ? measure(custom->typeName, levelsAbove + 1) : Extent();
        children.controls = std::min<uint64_t>(children.controls + extent.controls, PageLimits::controls);
        children.levels = std::max(children.levels, extent.levels);
    }
    return {1 + children.controls * definition.timesLaidOut(), 1 + children.levels};
}

}  // namespace Zel
