#pragma once

#include "ui/touch/records/ComponentDataBase.h"

namespace Zel {

// A pad on which one drag sets two elements.
struct ConnectableXYPadData final : ComponentDataBase {
    static constexpr const char* typeName = "XYPad";

    ConnectableXYPadData() : ComponentDataBase("XYPad") {}

    void load(JsonArchive& archive);
    void registerAssets(PageAssets& assets, const juce::File& folder) const override;
    std::vector<juce::String> getHandleNames() const override { return {xPositionHandle, yPositionHandle}; }

    juce::String image;  // drawn at the current position
    juce::String xPositionHandle = "xPositionHandle";
    juce::String yPositionHandle = "yPositionHandle";
};

}  // namespace Zel
