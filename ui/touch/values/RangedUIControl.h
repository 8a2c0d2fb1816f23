#pragma once

#include <algorithm>
#include <cmath>
#include <type_traits>

#include "ui/touch/values/UIControl.h"

namespace Zel {

// A control whose value stays in a range and, with an interval, on the step at or below it. T is a number, or
// a point whose axes are independent. The value starts at the minimum.
template <class T>
class RangedUIControl : public UIControl<T> {
public:
    RangedUIControl(T minimum, T maximum) : UIControl<T>(minimum), minimum(minimum), maximum(maximum) {}

    // Each of these moves the value into the new range, without notification.
    void setRange(T newMinimum, T newMaximum) {
        minimum = newMinimum;
        maximum = newMaximum;
        rangeChanged();
        const T limited = limit(this->getValue(), T());
        if (limited != this->getValue()) this->setValue(limited);
    }
    void setMinimum(T newMinimum) { setRange(newMinimum, maximum); }
    void setMaximum(T newMaximum) { setRange(minimum, newMaximum); }
    void setInterval(T newInterval) { interval = newInterval; }  // 0 for continuous values

    T getMinimum() const { return minimum; }
    T getMaximum() const { return maximum; }
    T getInterval() const { return interval; }

    T constrain(const T& candidate) const override { return limit(candidate, interval); }
    virtual void rangeChanged() {}

protected:
    // Unlike std::clamp, this accepts the reversed range that exists between setMinimum and setMaximum.
    T clampToRange(const T& candidate) const { return limit(candidate, T()); }

private:
    T limit(const T& candidate, const T& step) const {
        if constexpr (std::is_arithmetic_v<T>)
            return limitNumber(candidate, minimum, maximum, step);
        else
            return {limitNumber(candidate.x, minimum.x, maximum.x, step.x),
                    limitNumber(candidate.y, minimum.y, maximum.y, step.y)};
    }

    template <class Number>
    static Number limitNumber(Number number, Number low, Number high, Number step) {
        if (!(number >= low)) return low;  // NaN too
        if (step > 0) {
            using Real = std::conditional_t<std::is_integral_v<Number>, double, Number>;
            number = Number(std::floor((Real(number) - Real(low)) / Real(step)) * Real(step) + Real(low));
        }
        return std::min(high, number);
    }

    T minimum, maximum;
    T interval = T();
};

}  // namespace Zel
