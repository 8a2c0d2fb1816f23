#pragma once

#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/EnumNames.h"

namespace Zel {

// A curve of an element's float array, over a scrolling history of earlier curves.
struct ConnectablePlotterData final : ComponentDataBase {
    static constexpr const char* typeName = "Plotter";

    enum class Direction : int32_t { Up, Down, Left, Right };

    ConnectablePlotterData() : ComponentDataBase("Plotter") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {dataHandle}; }

    juce::String dataHandle = "Data";
    float dataMin = 0.0f;
    float dataMax = 1.0f;
    juce::Colour backgroundColour;

    bool drawLine = true;
    Direction lineDirection = Direction::Up;  // of the value axis
    bool tightClip = true;                    // clips to the extent of the curve
    juce::Colour lineColourStart{0xFF0000FF};
    juce::Colour lineColourEnd{0xFF0000FF};
    bool horizLineGradient = true;
    float lineWidth = 1.0f;

    juce::Colour fillColourStart;
    juce::Colour fillColourEnd;
    bool horizFillGradient = true;
    float fillZero = 0.0f;  // the baseline, as a fraction of the value axis

    bool drawHistory = false;
    Direction historyDirection = Direction::Right;
    juce::Colour historyColour1{0xFFFF0000};
    juce::Colour historyColour2{0xFF0000FF};
    float historyTime = 10.0f;  // larger scrolls slower
    int32_t historySkipFrames = 5;
};

template <>
inline constexpr auto enumNames<ConnectablePlotterData::Direction> =
    std::array{"Up", "Down", "Left", "Right"};

}  // namespace Zel
