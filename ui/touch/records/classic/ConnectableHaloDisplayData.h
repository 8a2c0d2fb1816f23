#pragma once

#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/EnumNames.h"

namespace Zel {

// An arc or a bar that shows an element's range, such as the reach of a modulation.
struct ConnectableHaloDisplayData final : ComponentDataBase {
    static constexpr const char* typeName = "HaloDisplay";

    enum class DisplayStyle : int32_t { Circular, Horizontal, Vertical };

    ConnectableHaloDisplayData() : ComponentDataBase("HaloDisplay") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    int32_t lineWidth = 5;
    juce::Colour lineColour{0xFF0000FF};
    juce::Colour clipColour{0xFFFF0000};  // marks an end outside 0 to 1
    DisplayStyle style = DisplayStyle::Circular;
    float arcMin = -0.67f;  // in units of pi radians
    float arcMax = 0.67f;
    juce::String handleName = "Data";
};

template <>
inline constexpr auto enumNames<ConnectableHaloDisplayData::DisplayStyle> =
    std::array{"Circular", "Horizontal", "Vertical"};

}  // namespace Zel
