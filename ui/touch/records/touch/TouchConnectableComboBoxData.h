#pragma once

#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/TextStyleData.h"

namespace Zel {

// A touch combo box, which shows an element's selected item.
struct TouchConnectableComboBoxData final : ComponentDataBase {
    static constexpr const char* typeName = "ComboBox";

    TouchConnectableComboBoxData() : ComponentDataBase("Combo Box") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    TextStyleData textStyle;
    juce::String handleName = "Data";
};

}  // namespace Zel
