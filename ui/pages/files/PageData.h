#pragma once

#include "ui/binding/core/TabIndex.h"
#include "ui/pages/files/ComponentDefinitions.h"

namespace Zel {

struct OffsetInfo {
    // In a partial description the tab (0, 0) describes every tab.
    enum class DescriptionType : int32_t { CompleteDescription, PartialDescription };

    DescriptionType type = DescriptionType::CompleteDescription;
    int32_t offset = 0;  // from one tab to the next, in a partial description
};

template <>
inline constexpr auto enumNames<OffsetInfo::DescriptionType> =
    std::array{"CompleteDescription", "PartialDescription"};

struct TabData {
    juce::String componentName;  // the custom component that fills the tab
    juce::Rectangle<int> initialSize;
    std::vector<juce::Rectangle<int>> xdialBounds;  // of a control surface's knobs; not used here
    juce::String tabName;
    float scale = 1.0f;
};

// What a page file describes: its own definitions and imports, and its tabs.
struct PageData : ComponentDefinitions {
    std::map<juce::String, std::vector<juce::String>> replacementStrings;  // the texts of a handle's values
    bool useMacRepaintManager = false;                                     // not used here
    OffsetInfo info;
    std::map<TabIndex, TabData> tabs;
};

struct PageDataException : std::runtime_error {
    using runtime_error::runtime_error;
};

// Reads a JSON page file, or a legacy one if the name ends in ".xml". Throws a std::exception for any fault
// of the file. Any thread.
PageData readPageDataFile(const juce::File& file);
PageData parsePageData(std::string_view json, const juce::File& folder);

}  // namespace Zel
