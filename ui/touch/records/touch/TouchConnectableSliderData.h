#pragma once

#include "ui/touch/records/ComponentDataBase.h"
#include "ui/touch/values/TouchPalette.h"
#include "ui/touch/values/TouchSliderTypes.h"
#include "ui/values/EnumNames.h"

namespace Zel {

// A touch slider. Its type decides how it is drawn and which of the fields apply.
struct TouchConnectableSliderData final : ComponentDataBase {
    static constexpr const char* typeName = "Slider";

    enum class SliderType : int32_t { UnknownSlider, GenericLegacy, ColourBar, TrackAndThumb };
    enum class Direction : int32_t { Vertical, Horizontal };

    TouchConnectableSliderData() : ComponentDataBase("Slider") {}

    void load(JsonArchive& archive);
    void registerAssets(PageAssets& assets, const juce::File& folder) const override;
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    juce::String handleName = "Data";
    SliderType sliderType = SliderType::GenericLegacy;
    Direction direction = Direction::Horizontal;

    // ColourBar
    juce::Colour backgroundColour = defaultColourBarColours().background;
    juce::Colour outlineColour = defaultColourBarColours().outline;
    juce::Colour valueColour = defaultColourBarColours().value;
    bool isBipolar = false;

    // TrackAndThumb
    juce::String thumbImage;
    bool thumbTrackVisible = true;
    juce::String revealedImage;  // uncovered as the value grows
    RevealType revealType = RevealType::Normal;
};

template <>
inline constexpr auto enumNames<TouchConnectableSliderData::SliderType> =
    std::array{"UnknownSlider", "GenericLegacy", "ColourBar", "TrackAndThumb"};
template <>
inline constexpr auto enumNames<TouchConnectableSliderData::Direction> = std::array{"Vertical", "Horizontal"};

}  // namespace Zel
