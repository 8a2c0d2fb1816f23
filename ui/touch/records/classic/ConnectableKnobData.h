#pragma once

#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/EnumNames.h"

namespace Zel {

// A knob or a fader for the mouse, drawn from a film strip.
struct ConnectableKnobData final : ComponentDataBase {
    static constexpr const char* typeName = "GuiKnob";

    enum class SliderStyle : int32_t {
        Horizontal,
        Vertical,
        HorizontalVertical,
        LinearVertical,
        LinearHorizontal
    };

    ConnectableKnobData() : ComponentDataBase("Knob") {}

    void load(JsonArchive& archive);
    void registerAssets(PageAssets& assets, const juce::File& folder) const override;
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    juce::String filmStrip;
    SliderStyle sliderStyle = SliderStyle::Vertical;
    int32_t numFrames = 0;
    bool showsTooltip = false;
    juce::String handleName = "Data";
    int32_t sensitivityScale = 1;  // multiplies the length of a full drag
};

template <>
inline constexpr auto enumNames<ConnectableKnobData::SliderStyle> =
    std::array{"Horizontal", "Vertical", "HorizontalVertical", "LinearVertical", "LinearHorizontal"};

}  // namespace Zel
