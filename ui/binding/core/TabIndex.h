#pragma once

#include <compare>
#include <cstdint>

namespace Zel {

// Identifies a tab of the editor and one of its sub-tabs. The default means no tab, and sorts last.
struct TabIndex {
    static constexpr uint32_t none = 0xFFFFFFFF;

    uint32_t index = none;
    uint32_t subIndex = none;

    auto operator<=>(const TabIndex&) const = default;
};

}  // namespace Zel
