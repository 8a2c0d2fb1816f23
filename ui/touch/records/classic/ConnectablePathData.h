#pragma once

#include "ui/touch/records/ComponentDataBase.h"

namespace Zel {

// A line drawing, either fixed or supplied by an element.
struct ConnectablePathData final : ComponentDataBase {
    static constexpr const char* typeName = "Path";

    ConnectablePathData() : ComponentDataBase("Path") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {handleName}; }

    juce::String handleName = "Data";
    juce::String path;      // as juce::Path::restoreFromString reads it
    bool drawPath = false;  // draws that path instead of the element's
    juce::Colour colour{0xFF000000};
    float opacity = 1.0f;
};

}  // namespace Zel
