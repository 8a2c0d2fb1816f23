#pragma once

#include "ui/binding/core/SimpleDataModel.h"

namespace Zel {

// A constant that belongs to no parameter, such as a fixed label or scale.
class FixedElement final : public SimpleBaseNumericDataModelElement {
public:
    FixedElement(ValueRange displayRange, ValueRange valueRange, double fineIncrement, double coarseIncrement,
                 double defaultValue, juce::String displayString, juce::String name, double value);

    // Returns null unless the description has exactly this form, on one line and with single spaces:
    //     displayRange 0 10 valueRange 0 1 fineIncrement 0.01 coarseIncrement 0.1 defaultValue 0.5
    //     displayString 'Half way' name 'Mix' value 0.5
    static std::shared_ptr<FixedElement> fromDescription(const juce::String& description);

    ValueRange getDisplayRange() const override { return displayRange; }
    ValueRange getValueRange() const override { return valueRange; }
    double getIncrement(bool coarse) const override { return coarse ? coarseIncrement : fineIncrement; }
    double getDefaultValue() const override { return defaultValue; }
    juce::String getText() const override { return displayString; }
    juce::StringArray getHierarchicalTextForValue(double) const override { return {}; }
    juce::String getName() const override { return name; }
    double getValue() const override { return value; }
    bool isValid() const override { return true; }
    bool isWritable() const override { return false; }
    bool supportsTextForValue() const override { return false; }

private:
    const ValueRange displayRange, valueRange;
    const double fineIncrement, coarseIncrement, defaultValue;
    const juce::String displayString, name;
    const double value;
};

// Its keys are descriptions.
class FixedDataModel final : public SimpleDataModel<juce::String> {
    ElementPointer createElement(const juce::String& description) override {
        return FixedElement::fromDescription(description);
    }
};

}  // namespace Zel
