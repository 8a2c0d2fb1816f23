#pragma once

#include <vector>

#include "ui/binding/core/NumericDataModelElement.h"

namespace Zel {

// A choice among texts, held in properties. It is valid while the selected index names one of them.
class SimplePropertyBasedElement final : public SimpleBaseNumericDataModelElement,
                                         public TypedSignalListener<void> {
public:
    SimplePropertyBasedElement();

    Property<std::vector<juce::String>> choices;
    Property<uint64_t> selectedIndex;
    Property<bool> gestureActive;

    ValueRange getValueRange() const override { return {0.0, isValid() ? double(count - 1) : 0.0}; }
    juce::String getTextForValue(double value) const override;
    double getValue() const override { return double(selectedIndex.get()); }
    void setValue(double value) override;
    void setGestureActive(bool active) override { gestureActive.set(active); }
    bool isValid() const override { return selectedIndex.get() < count; }
    bool supportsTextForValue() const override { return count > 0; }

private:
    size_t count = 0;  // of the choices, which the property would copy for every question
};

}  // namespace Zel
