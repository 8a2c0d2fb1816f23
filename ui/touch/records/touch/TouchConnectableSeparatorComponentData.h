#pragma once

#include "ui/touch/records/ComponentDataBase.h"

namespace Zel {

// A dividing line.
struct TouchConnectableSeparatorComponentData final : ComponentDataBase {
    static constexpr const char* typeName = "Separator";

    TouchConnectableSeparatorComponentData() : ComponentDataBase("Separator") {}

    void load(JsonArchive& archive);
    std::vector<juce::String> getHandleNames() const override { return {}; }

    // Files give this one by number, and any number is kept.
    enum class SeparatorType : int32_t { Vertical, Horizontal, UnknownType };

    juce::Colour colour;
    SeparatorType separatorType = SeparatorType::Vertical;
};

}  // namespace Zel
