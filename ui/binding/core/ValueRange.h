#pragma once

#include <algorithm>

namespace Zel {

// A range of values. Unlike juce::Range it may run downwards, with its start above its end.
struct ValueRange {
    double start = 0.0;
    double end = 0.0;

    double span() const { return end - start; }  // negative for a range that runs downwards
    double clamp(double value) const { return std::clamp(value, std::min(start, end), std::max(start, end)); }

    bool operator==(const ValueRange&) const = default;
};

}  // namespace Zel
