#pragma once

#include <optional>

#include "ui/binding/core/DelegatingElement.h"

namespace Zel {

// Caches what an element returns, and filters out notifications that change nothing. It is current only while
// it has listeners. The inner element must not be null.
class CachingElement final : public FixedDelegatingElement {
public:
    explicit CachingElement(ElementPointer inner);

    ValueRange getDisplayRange() const override { return getRanges().displayRange; }
    ValueRange getValueRange() const override { return getRanges().valueRange; }
    double getIncrement(bool coarse) const override;
    double getDefaultValue() const override { return getRanges().defaultValue; }
    juce::String getText() const override;
    juce::String getName() const override { return name; }
    double getValue() const override { return value; }
    void setValue(double newValue) override;
    void setGestureActive(bool active) override;
    bool isValid() const override { return valid; }
    bool isWritable() const override { return writable; }
    bool supportsTextForValue() const override { return hasTextForValue; }
    bool supportsValueForText() const override { return hasValueForText; }
    std::shared_ptr<NumericInputDisplayDataInterface> getNumericInputDisplayData() const override;
    bool supportsRenaming() const override { return renamable; }
    std::shared_ptr<NameSetterDataInterface> getNameSetterData() const override;
    void setName(juce::String newName) override;
    const juce::StringArray* getStringArray() const override;
    std::span<const float> getFloatArray() const override;
    bool isEquivalentTo(NumericDataModelElement* other, int mode) override;
    NumericDataModelElement* getUnderlyingElement(int mode) override;

private:
    struct Ranges {
        ValueRange displayRange, valueRange;
        double fineIncrement, coarseIncrement, defaultValue;
    };

    void sourceChanged(ElementChange change) override;
    void subscriptionChanged() override;

    bool update(ElementChange change);  // returns whether listeners need to know
    void refresh();
    const Ranges& getRanges() const;

    juce::String name;
    double value = 0.0;
    bool valid = false, writable = false, hasTextForValue = false, hasValueForText = false, renamable = false;

    // These are filled on demand.
    mutable std::optional<Ranges> ranges;
    mutable std::optional<juce::String> text;
    mutable std::optional<std::shared_ptr<NumericInputDisplayDataInterface>> numericInputData;
    mutable std::optional<std::shared_ptr<NameSetterDataInterface>> nameSetterData;
};

}  // namespace Zel
