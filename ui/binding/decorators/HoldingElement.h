#pragma once

#include <chrono>
#include <functional>

#include "ui/binding/decorators/ReadOnlyElement.h"

namespace Zel {

// A peak hold for meters: it shows the largest magnitude for three seconds, and then falls to the current
// value at a rate of the whole range in three seconds. Valid only over a range that contains 0.
class HoldingElement final : public ReadOnlyElement {
public:
    using TimePoint = std::chrono::steady_clock::time_point;
    using Clock = std::function<TimePoint()>;

    explicit HoldingElement(ElementPointer inner, Clock clock = std::chrono::steady_clock::now);

    void update();  // to be called periodically

    double getValue() const override { return held; }
    juce::String getText() const override { return inner->getTextForValue(held); }
    bool isValid() const override;

private:
    void sourceChanged(ElementChange change) override;
    void subscriptionChanged() override { catchUp(); }

    void catchUp();
    void restart();
    void followValue();
    void holdAt(double value);
    double innerValue() const { return inner->isValid() ? inner->getValue() : 0.0; }
    ValueRange innerRange() const { return inner->isValid() ? inner->getValueRange() : ValueRange(); }

    const Clock clock;
    bool innerWasValid = false;
    ValueRange range;
    double held = 0.0;       // the value shown
    double latest = 0.0;     // of the inner element
    double holdStart = 0.0;  // the value shown when the hold began
    TimePoint holdStartTime;
};

}  // namespace Zel
