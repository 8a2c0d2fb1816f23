#include "ui/pages/files/MergedDefinitions.h"

#include <set>

#include "plugin/facade/OutsideText.h"
#include "ui/assets/NamedFiles.h"
#include "ui/touch/connectables/RelativePlacement.h"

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

void ControlMeasurement::addTab(const juce::String& componentName) {
    total.add(measure(componentName, 0));
    if (!total.isWithinLimits()) hasExceededLimits = true;
}

ControlMeasurement::Extent ControlMeasurement::measure(const juce::String& typeName, size_t levelsAbove) {
    const auto found = definitions.find(typeName);
    if (found == definitions.end()) return {.memory = PageLimits::controlMemory};
    if (levelsAbove >= PageLimits::nestedDefinitions) hasExceededLimits = true;
    if (hasExceededLimits) return {};

    const CustomComponentDefinition* definition = found->second.definition.get();
    if (!measured.contains(definition)) measured.emplace(definition, measure(*definition, levelsAbove));
    const Extent extent = measured.at(definition);
    if (!extent.isWithinLimits() || levelsAbove + extent.levels > PageLimits::nestedDefinitions)
        hasExceededLimits = true;
    return hasExceededLimits ? Extent() : extent;
}

ControlMeasurement::Extent ControlMeasurement::measure(const ComponentDataVariant& data, size_t levelsAbove) {
    return std::visit(
        [&]<class Record>(const Record& record) -> Extent {
            if constexpr (std::is_same_v<Record, CustomComponentData>)
                return measure(record.typeName, levelsAbove);
            constexpr bool isLarge =
                std::is_base_of_v<TouchOverlayData, Record> || std::is_base_of_v<EnvelopeCommonData, Record>;
            int64_t memory = isLarge ? PageLimits::largeControlMemory : PageLimits::controlMemory;
            if constexpr (std::is_same_v<Record, TouchConnectableLabelData>)
                memory += PageLimits::characterMemory * record.text.length();
            return {.memory = double(memory)};
        },
        data);
}

// Each control that is placed can move those that refer to their siblings, and is then looked up among them.
// One that changes its size so often places its own children as often.
ControlMeasurement::Extent ControlMeasurement::measure(const CustomComponentDefinition& definition,
                                                       size_t levelsAbove) {
    const auto isPlaced = [](const ComponentDefinition& child) {
        return child.bounds.boundsType == BoundsData::BoundsType::Relative;
    };
    const double repeats = definition.timesLaidOut(),
                 siblings = repeats * double(definition.componentsData.size()),
                 placed = repeats * double(std::ranges::count_if(definition.componentsData, isPlaced));
    double chained = 0.0;
    Extent all;
    for (const ComponentDefinition& child : definition.componentsData) {
        Extent extent = measure(child.data, levelsAbove + 1);
        if (isPlaced(child) && RelativePlacement::dependsOnSiblings(child.bounds.relativeBounds)) {
            extent.placementSteps *= placed;
            chained += repeats;
        }
        all.memory += repeats * extent.memory;
        all.placementSteps += repeats * extent.placementSteps;
        all.levels = std::max(all.levels, extent.levels);
    }
    all.placementSteps += placed * (1.0 + chained) * siblings;
    all.memory += PageLimits::controlMemory;
    ++all.levels;
    return all;
}

}  // namespace Zel
