#pragma once

#include <algorithm>
#include <optional>

namespace Zel {

// Where some steps from a position lead among `count` entries. It goes on past disabled entries, and returns
// nothing if it reaches a disabled end.
template <class IsEnabled>
std::optional<int> stepToEnabled(int position, int steps, int count, IsEnabled isEnabled) {
    if (count <= 0 || steps == 0) return std::nullopt;
    for (int target = std::clamp(position + steps, 0, count - 1); target >= 0 && target < count;
         target += steps > 0 ? 1 : -1)
        if (isEnabled(target)) return target;
    return std::nullopt;
}

}  // namespace Zel
