#pragma once

#include <memory>
#include <unordered_map>

#include "ui/pages/files/ComponentDefinitions.h"

namespace Zel {

struct MergedDefinition {
    std::shared_ptr<const CustomComponentDefinition> definition;  // shares the file's contents
    juce::File folder;                                            // where its pictures are
};

// Every definition that a page can use, by name.
using MergedDefinitions = NaturalStringMap<MergedDefinition>;

// The page's own definitions, then those of its imports, depth first; the first of a name wins. Each file is
// read once, and one that is missing or damaged is skipped.
MergedDefinitions mergeDefinitions(const std::shared_ptr<const ComponentDefinitions>& page);

// Counts the controls of tabs without building them, visiting each definition once.
class ControlCounter {
public:
    explicit ControlCounter(const MergedDefinitions& definitions) : definitions(definitions) {}

    void addTab(const juce::String& componentName);
    // False after too many controls or levels. A definition that contains itself has too many levels.
    bool isWithinLimits() const { return !hasExceededLimits; }

private:
    struct Extent {
        uint64_t controls = 1;
        size_t levels = 0;  // of custom components
    };

    Extent measure(const juce::String& typeName, size_t levelsAbove);
    Extent measure(const CustomComponentDefinition& definition, size_t levelsAbove);

    const MergedDefinitions& definitions;
    std::unordered_map<const CustomComponentDefinition*, Extent> measured;
    uint64_t controls = 0;
    bool hasExceededLimits = false;
};

}  // namespace Zel
