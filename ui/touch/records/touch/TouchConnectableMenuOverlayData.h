#pragma once

#include "ui/touch/records/TouchOverlayData.h"

namespace Zel {

// A full-screen list of an element's items.
struct TouchConnectableMenuOverlayData final : TouchOverlayData {
    static constexpr const char* typeName = "MenuOverlay";

    TouchConnectableMenuOverlayData() : TouchOverlayData("Menu Overlay") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    bool withNumbers = false;
    juce::String handleName = "Data";
};

}  // namespace Zel
