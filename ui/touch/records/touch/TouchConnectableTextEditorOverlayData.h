#pragma once

#include "ui/touch/records/TouchOverlayData.h"

namespace Zel {

// A full-screen keyboard that renames an element.
struct TouchConnectableTextEditorOverlayData final : TouchOverlayData {
    static constexpr const char* typeName = "TextEditOverlay";

    TouchConnectableTextEditorOverlayData() : TouchOverlayData("Text Overlay") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    juce::String handleName = "Data";
};

}  // namespace Zel
