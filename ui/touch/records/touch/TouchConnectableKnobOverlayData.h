#pragma once

#include "ui/touch/records/TouchOverlayData.h"
#include "ui/touch/values/TouchSliderTypes.h"
#include "ui/values/EnumNames.h"

namespace Zel {

// A full-screen knob, slider or fader for one element.
struct TouchConnectableKnobOverlayData final : TouchOverlayData {
    static constexpr const char* typeName = "KnobOverlay";

    enum class OverlayType : int32_t {
        KnobWithHeader,
        Slider,
        HorizontalBarSlider,
        FaderCapGeneric,
        FaderCapMidi,
        FaderCapVolume,
        FaderThresholdArrow,
        FaderCapMinimal
    };

    TouchConnectableKnobOverlayData() : TouchOverlayData("Knob Overlay") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    OverlayType overlayType = OverlayType::KnobWithHeader;
    TouchSliderTypes::ScaleTypes scaleType = TouchSliderTypes::ScaleTypes::Linear;
    TouchSliderTypes::PolarityTypes polarityType = TouchSliderTypes::PolarityTypes::Unipolar;
    bool showMinusSign = true;
    juce::String handleName = "Data";
};

template <>
inline constexpr auto enumNames<TouchConnectableKnobOverlayData::OverlayType> =
    std::array{"Knob With Header", "Slider",         "HorizontalBarSlider", "FaderCapGeneric",
               "FaderCapMidi",     "FaderCapVolume", "FaderThresholdArrow", "FaderCapMinimal"};

}  // namespace Zel
