#pragma once

#include "ui/touch/records/ComponentDataBase.h"

namespace Zel {

// A filled and outlined frame that marks the focus.
struct TouchConnectableFocusComponentData final : ComponentDataBase {
    static constexpr const char* typeName = "Focus";

    TouchConnectableFocusComponentData() : ComponentDataBase("Focus") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {}; }

    juce::Colour backgroundColour{0x19FFFFFFu};
    juce::Colour outlineColour{0xFFD31145};
    float backgroundInset = 4.0f;  // pixels
    float outlineThickness = 1.0f;
};

}  // namespace Zel
