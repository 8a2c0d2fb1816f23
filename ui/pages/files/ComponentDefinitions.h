#pragma once

#include <map>
#include <stdexcept>

#include "ui/binding/core/HandleRemapping.h"
#include "ui/touch/records/ComponentDataVariant.h"
#include "ui/values/BoundsData.h"
#include "ui/values/ImageAndColour.h"
#include "ui/values/PageLimits.h"

namespace Zel {

// Orders "Tab 2" before "tab 10". Names that differ only in case are still two names.
struct JuceStringCompareNaturalWithTieBreak {
    bool operator()(const juce::String& a, const juce::String& b) const {
        const int order = a.compareNatural(b);
        return order != 0 ? order < 0 : a.compare(b) < 0;
    }
};

template <class Value>
using NaturalStringMap = std::map<juce::String, Value, JuceStringCompareNaturalWithTieBreak>;

// One child of a custom component.
struct ComponentDefinition {
    HandleRemapping handleRemapping;
    ComponentDataVariant data;
    BoundsData bounds;
};

// A reusable composite control. A tab is one too.
struct CustomComponentDefinition {
    struct Action : ActionDescription {
        CustomComponentData::Actions onAction = CustomComponentData::Actions::Invalid;
        HandleRemapping handleRemapping;  // on top of the component's
    };

    uint32_t timesLaidOut() const { return componentsData.empty() ? 0 : std::max(repeats, 1u); }

    std::vector<Action> actions;
    bool ignoreMousePresses = false;
    bool disableCoarseDataWheel = false;
    uint32_t repeats = 1;  // each repetition moves every child to the right by its own width
    BackgroundData backgroundData;
    std::vector<ComponentDefinition> componentsData;
};

// The definitions that one file holds, and the further files that it names.
struct ComponentDefinitions {
    // The name, with as many stars appended as it takes to be new here. Throws if it takes hundreds.
    juce::String unusedName(juce::String name) const;

    NaturalStringMap<CustomComponentDefinition> localComponentDefinitions;
    std::vector<juce::String> importFiles;  // relative to the folder
    juce::File folder;                      // the one that holds the file
};

struct ComponentDefinitionsDataException : std::runtime_error {
    ComponentDefinitionsDataException() : runtime_error("Component definitions file is invalid") {}
};

// All of these throw a std::exception for any fault of the file.
ComponentDefinitions readComponentDefinitionsFile(const juce::File& file);
// The folder must be set already.
void loadComponentDefinitions(JsonArchive& archive, const char* name, ComponentDefinitions& definitions);
void loadCustomComponentDefinition(JsonArchive& archive, const char* name,
                                   CustomComponentDefinition& definition);

}  // namespace Zel
