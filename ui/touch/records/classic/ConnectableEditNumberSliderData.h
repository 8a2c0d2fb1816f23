#pragma once

#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/TextStyleData.h"

namespace Zel {

// A number that is dragged or typed.
struct ConnectableEditNumberSliderData final : ComponentDataBase {
    static constexpr const char* typeName = "EditNumberSlider";

    ConnectableEditNumberSliderData() : ComponentDataBase("EditNumberSlider") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    TextStyleData textStyle;
    bool editable = false;  // by a double click
    juce::String handleName = "Data";
};

}  // namespace Zel
