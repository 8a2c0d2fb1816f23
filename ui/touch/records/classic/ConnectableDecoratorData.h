#pragma once

#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/EnumNames.h"

namespace Zel {

// A small shape, such as the arrow beside a menu.
struct ConnectableDecoratorData final : ComponentDataBase {
    static constexpr const char* typeName = "Decorator";

    enum class DecoratorType : int32_t { DownArrow };

    ConnectableDecoratorData() : ComponentDataBase("Decorator") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    juce::String handleName = "Data";
    DecoratorType type = DecoratorType::DownArrow;
    juce::Colour foregroundColour;
    juce::Colour backgroundColour;
};

template <>
inline constexpr auto enumNames<ConnectableDecoratorData::DecoratorType> = std::array{"Down Arrow"};

}  // namespace Zel
