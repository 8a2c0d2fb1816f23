#pragma once

#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/EnumNames.h"

namespace Zel {

// One use of a composite control that a page file defines.
struct CustomComponentData final : ComponentDataBase {
    enum class Actions : int32_t { Invalid, MouseDown, DoubleClick, EnterPressed };

    explicit CustomComponentData(const juce::String& typeName, juce::String handleName = "Data")
        : ComponentDataBase(typeName), handleName(std::move(handleName)), typeName(typeName) {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    juce::String handleName;
    juce::String typeName;  // the name of the definition
};

template <>
inline constexpr auto enumNames<CustomComponentData::Actions> =
    std::array{"Invalid", "Mouse Down", "Double Click", "Enter Pressed"};

}  // namespace Zel
