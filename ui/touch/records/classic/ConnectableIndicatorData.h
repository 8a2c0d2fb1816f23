#pragma once

#include "ui/touch/records/ComponentDataBase.h"

namespace Zel {

// A lamp that is lit at one of the alternatives into which an element's range is divided.
struct ConnectableIndicatorData final : ComponentDataBase {
    static constexpr const char* typeName = "Indicator";

    ConnectableIndicatorData() : ComponentDataBase("Indicator") {}

    void load(JsonArchive& archive);
    void registerAssets(PageAssets& assets, const juce::File& folder) const override;
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    juce::String onImage;
    juce::String offImage;
    int32_t numIndicatorsInGroup = 1;
    int32_t indicatorId = 1;
    juce::String handleName = "Data";
};

}  // namespace Zel
