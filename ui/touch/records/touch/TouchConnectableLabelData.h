#pragma once

#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/EnumNames.h"
#include "ui/values/TextStyleData.h"

namespace Zel {

// A label that shows an element's name, its value or a fixed text.
struct TouchConnectableLabelData final : ComponentDataBase {
    static constexpr const char* typeName = "Label";

    enum class LabelType : int32_t { UnknownType, Name, Value, Text };

    TouchConnectableLabelData() : ComponentDataBase("Label") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    TextStyleData textStyle;
    LabelType type = LabelType::Name;
    juce::String text;
    juce::String handleName = "Data";
};

template <>
inline constexpr auto enumNames<TouchConnectableLabelData::LabelType> =
    std::array{"UnknownType", "Name", "Value", "Text"};

}  // namespace Zel
