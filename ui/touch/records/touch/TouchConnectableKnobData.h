#pragma once

#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/EnumNames.h"
#include "ui/values/TextStyleData.h"

namespace Zel {

// A touch knob. Its type decides how it is drawn and which of the fields apply.
struct TouchConnectableKnobData final : ComponentDataBase {
    static constexpr const char* typeName = "Knob";

    enum class KnobType : int32_t {
        UnknownKnob,
        FilmStrip,
        ValueSlider,
        GenericLegacy,
        GenericNoLabel,
        RotatingImage
    };
    enum class DragOrientation : int32_t { Horizontal, Vertical, AbsoluteRotaryKnob };

    TouchConnectableKnobData() : ComponentDataBase("Knob") {}

    void load(JsonArchive& archive);
    void registerAssets(PageAssets& assets, const juce::File& folder) const override;
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    KnobType knobType = KnobType::UnknownKnob;
    DragOrientation dragOrientation = DragOrientation::Vertical;
    juce::String handleName = "Data";

    // FilmStrip
    juce::String filmStrip;
    int32_t numFrames = 0;
    bool invert = false;

    // ValueSlider
    TextStyleData textStyle;

    // RotatingImage
    juce::String backgroundImage;
    juce::String foregroundImage;  // turns with the value
    float imageScale = 1.0f;
};

template <>
inline constexpr auto enumNames<TouchConnectableKnobData::KnobType> =
    std::array{"UnknownKnob", "FilmStrip", "ValueSlider", "GenericLegacy", "GenericNoLabel", "RotatingImage"};
template <>
inline constexpr auto enumNames<TouchConnectableKnobData::DragOrientation> =
    std::array{"Horizontal", "Vertical", "AbsoluteRotaryKnob"};

}  // namespace Zel
