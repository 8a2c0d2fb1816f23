#include "ui/binding/core/HandleRemapping.h"

#include <algorithm>
#include <vector>

#include "ui/binding/core/HandleText.h"
#include "ui/values/PageLimits.h"

namespace Zel {

namespace {

// A wildcard key with two stars doubles a handle at every level of nesting.
constexpr int64_t maxHandleLength = PageLimits::textLength;
constexpr const char* handleOfNothing = "Invalid";

std::optional<int64_t> placeholderSetting(const juce::String& settings, juce::StringRef keyword) {
    if (!settings.containsIgnoreCase(keyword)) return std::nullopt;
    const juce::String rest = settings.fromFirstOccurrenceOf(keyword, false, true);
    return trailingInteger(rest.upToFirstOccurrenceOf(",", false, false).trim());
}

}  // namespace

juce::String expandIncrementPlaceholders(const juce::String& text, int repeatIndex) {
    const juce::StringRef opening = "{Increment:";
    juce::String expanded = text;
    while (expanded.containsIgnoreCase(opening)) {
        const juce::String rest = expanded.fromFirstOccurrenceOf(opening, false, true);
        const juce::String settings = rest.upToFirstOccurrenceOf("}", false, false);
        const auto base = placeholderSetting(settings, "Base");
        if (!base) return text;
        const int64_t number = *base + placeholderSetting(settings, "Offset").value_or(0) +
                               repeatIndex * placeholderSetting(settings, "Step").value_or(1);
        expanded = expanded.upToFirstOccurrenceOf(opening, false, true) +
                   juce::String(std::max<juce::int64>(number, 0)) +
                   rest.fromFirstOccurrenceOf("}", false, false);
    }
    return expanded;
}

HandleRemapping::HandleRemapping(const HandleRemapping& parent, const HandleRemapping& child, int repeatIndex)
    : HandleRemapping(parent) {
    patterns.insert(child.patterns.begin(), child.patterns.end());
    std::vector<std::pair<juce::String, juce::String>> added;
    added.reserve(child.table.size());
    for (const auto& [key, target] : child.table)
        added.emplace_back(key, target.length() > maxHandleLength
                                    ? handleOfNothing
                                    : remap(expandIncrementPlaceholders(target, repeatIndex)));
    // A name that the child uses as a target has been resolved, and no longer applies inside the child.
    for (const auto& [key, target] : child.table) table.erase(target);
    for (auto& [key, target] : added) table[key] = std::move(target);
}

juce::String HandleRemapping::remap(const juce::String& handle) const {
    for (const auto& [pattern, fixedPart] : patterns) {
        if (!handle.contains(fixedPart)) continue;
        const auto found = table.find(fixedPart.isEmpty() ? handle : handle.replace(fixedPart, ""));
        if (found == table.end()) continue;
        const int64_t stars = pattern.length() - fixedPart.length();
        if (fixedPart.length() + stars * found->second.length() > maxHandleLength) return handleOfNothing;
        return pattern.replace("*", found->second);
    }
    const auto found = table.find(handle);
    return found != table.end() ? found->second : handle;
}

}  // namespace Zel
