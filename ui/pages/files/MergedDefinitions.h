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

// Measures the controls of tabs without building them, visiting each definition once.
class ControlMeasurement {
public:
    explicit ControlMeasurement(const MergedDefinitions& definitions) : definitions(definitions) {}

    void addTab(const juce::String& componentName);
    // A definition that contains itself has too many levels.
    bool isWithinLimits() const { return !hasExceededLimits; }
    int64_t getMemory() const { return int64_t(total.memory); }

private:
    // Doubles, because they grow with the power of the levels.
    struct Extent {
        void add(const Extent& other) {
            memory += other.memory;
            placementSteps += other.placementSteps;
        }
        bool isWithinLimits() const {
            return memory <= PageLimits::memory && placementSteps <= PageLimits::placementSteps;
        }

        double memory = 0;
        double placementSteps = 0;
        size_t levels = 0;  // of custom components
    };

    Extent measure(const ComponentDataVariant& data, size_t levelsAbove);
    Extent measure(const juce::String& typeName, size_t levelsAbove);
    Extent measure(const CustomComponentDefinition& definition, size_t levelsAbove);

    const MergedDefinitions& definitions;
    std::unordered_map<const CustomComponentDefinition*, Extent> measured;
    Extent total;
    bool hasExceededLimits = false;
};

}  // namespace Zel
