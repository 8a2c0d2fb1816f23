#pragma once

#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/EnumNames.h"

namespace Zel {

// A level meter with a peak bar, an RMS bar and a held peak.
struct ConnectableMeterData final : ComponentDataBase {
    static constexpr const char* typeName = "Meter";

    enum class Direction : int32_t { Up, Down, Left, Right, UpDown, LeftRight };

    ConnectableMeterData() : ComponentDataBase("Meter") {}

    void load(JsonArchive& archive);
    void registerAssets(PageAssets& assets, const juce::File& folder) const override;
    std::vector<juce::String> getHandleNames() const override {
        return {peakHandle, rmsHandle, peakHoldHandle};
    }

    juce::String peakHandle = "Peak";
    juce::String rmsHandle = "RMS";
    juce::String peakHoldHandle = "PeakHold";
    Direction direction = Direction::Up;
    bool invert = false;
    juce::String inactiveImage;
    juce::String peakImage;
    juce::String rmsImage;
    uint32_t peakHoldSize = 10;  // pixels
    juce::Colour peakHoldColour{0xFFFF0000};

private:
    void loadVersion1(JsonArchive& archive);
};

template <>
inline constexpr auto enumNames<ConnectableMeterData::Direction> =
    std::array{"Up", "Down", "Left", "Right", "UpDown", "LeftRight"};

}  // namespace Zel
