#pragma once

#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/EnumNames.h"

namespace Zel {

enum class ButtonGestureBehaviour : int32_t { Instant, Hold };

template <>
inline constexpr auto enumNames<ButtonGestureBehaviour> = std::array{"Instant", "Hold"};

// A button that selects one of the alternatives into which an element's range is divided. In a group of fewer
// than two it toggles.
struct ButtonData : ComponentDataBase {
    ButtonData() : ComponentDataBase("Button") {}

    void load(JsonArchive& archive);
    void registerAssets(PageAssets& assets, const juce::File& folder) const override;
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    juce::String onImage;
    juce::String offImage;
    int32_t numButtonsInGroup = 1;
    int32_t buttonId = 1;
    ButtonGestureBehaviour gestureBehaviour = ButtonGestureBehaviour::Instant;
    juce::String handleName = "Data";
};

struct ConnectableButtonData final : ButtonData {
    static constexpr const char* typeName = "GuiButton";
};

struct TouchConnectableButtonData final : ButtonData {
    static constexpr const char* typeName = "Button";
};

}  // namespace Zel
