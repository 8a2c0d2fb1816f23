#pragma once

#include "ui/touch/records/TouchOverlayData.h"

namespace Zel {

// A full-screen keypad for an element's value.
struct TouchConnectableNumericOverlayData final : TouchOverlayData {
    static constexpr const char* typeName = "NumericOverlay";

    TouchConnectableNumericOverlayData() : TouchOverlayData("Numeric Overlay") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    juce::String handleName = "Data";
};

}  // namespace Zel
