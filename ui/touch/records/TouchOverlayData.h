#pragma once

#include "ui/touch/records/ActionDescription.h"
#include "ui/touch/records/ComponentDataBase.h"
#include "ui/values/EnumNames.h"

namespace Zel {

// What the records of all overlays share: the actions that run when the overlay is dismissed.
struct TouchOverlayData : ComponentDataBase {
    enum class Actions : int32_t { Invalid, FocusLost };

    struct Action : ActionDescription {
        Actions onAction = Actions::Invalid;
    };

    std::vector<Action> actions;

protected:
    explicit TouchOverlayData(juce::String name) : ComponentDataBase(std::move(name)) {}

    // The record has checked the version.
    void loadTouchOverlayData(JsonArchive& archive);
};

template <>
inline constexpr auto enumNames<TouchOverlayData::Actions> = std::array{"Invalid", "Focus Lost"};

}  // namespace Zel
