#pragma once

#include <cstdint>
#include <optional>

namespace Zel {

// The number under which pages and the parameter map know a parameter: its host index plus 4096.
enum class AutomationParameter : int32_t { FirstOfHost = 4096, LastOfHost = 8191, None = INT32_MAX };

inline AutomationParameter automationParameterOf(int hostIndex) {
    using enum AutomationParameter;
    const bool fits = hostIndex >= 0 && hostIndex <= int(LastOfHost) - int(FirstOfHost);
    return fits ? AutomationParameter(int(FirstOfHost) + hostIndex) : None;
}

inline std::optional<int> hostIndexOf(AutomationParameter parameter) {
    using enum AutomationParameter;
    if (parameter < FirstOfHost || parameter > LastOfHost) return std::nullopt;
    return int(parameter) - int(FirstOfHost);
}

}  // namespace Zel
