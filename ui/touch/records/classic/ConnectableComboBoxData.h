#pragma once

#include "editor/style/ComboBoxStyle.h"
#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/TextStyleData.h"

namespace Zel {

// A combo box in the editor's look, whose items are the values of an element.
struct ConnectableComboBoxData final : ComponentDataBase {
    static constexpr const char* typeName = "GuiComboBox";

    ConnectableComboBoxData() : ComponentDataBase("Combo Box") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    TextStyleData textStyle;
    ComboBoxStyle style = ComboBoxStyle::standard;
    juce::Colour backgroundColour{0xFF000000};
    int32_t gap = 0;  // pixels beside the text
    juce::String handleName = "Data";
};

template <>
inline constexpr auto enumNames<ComboBoxStyle> = std::array{"standard", "simple", "outlined"};

}  // namespace Zel
