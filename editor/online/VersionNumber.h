#pragma once

#include <juce_core/juce_core.h>

#include <array>
#include <compare>

namespace Zel {

struct VersionNumber {
    // Any single character separates the numbers. Reading stops at the first failure and the remaining parts
    // are 0, so "1.2" is 1.2.0.0.
    static VersionNumber parse(const juce::String& text);

    juce::String toString() const;
    auto operator<=>(const VersionNumber&) const = default;

    std::array<uint32_t, 4> parts = {};  // major, minor, build, revision
};

}  // namespace Zel
