#pragma once

#include <cmath>
#include <cstdint>

#include "ui/binding/core/NumericDataModelElement.h"

namespace Zel {

// Rounds to the nearest index. NaN, and whatever lies outside 0 to 2^31 - 1, gives 0.
inline unsigned roundToIndex(double position) {
    const double rounded = std::round(position);
    return rounded >= 0.0 && rounded <= double(INT32_MAX) ? unsigned(rounded) : 0;
}

// Clamps a value to a list of at least one entry and drops its fraction. NaN gives 0.
inline size_t truncateToIndex(double value, size_t count) {
    return value > 0.0 ? size_t(std::min(value, double(count - 1))) : 0;
}

// Spreads a number of alternatives evenly over the value range of an element, ends included. An invalid
// element, an empty range or a single alternative maps everything to 0.
class AlternativesMapping {
public:
    AlternativesMapping(const ElementPointer& element, uint64_t count)
        : range(element && element->isValid() && count > 1 ? element->getValueRange() : ValueRange()),
          lastIndex(double(count) - 1.0) {}

    double indexToValue(unsigned index) const {
        return range.span() == 0.0 ? 0.0 : range.start + index * range.span() / lastIndex;
    }
    unsigned valueToIndex(double value) const {
        if (range.span() == 0.0) return 0;
        return roundToIndex((range.clamp(value) - range.start) * lastIndex / range.span());
    }

private:
    const ValueRange range;
    const double lastIndex;
};

}  // namespace Zel
