#pragma once

#include "ui/binding/decorators/NumberFormat.h"
#include "ui/binding/decorators/ReadOnlyElement.h"

// Decorators that reshape the value of an inner element, which must not be null.
namespace Zel {

// Shows the inner value times a scale, plus an offset. Texts for values are the inner element's, unmapped.
class AffineMapElement final : public FixedDelegatingElement {
public:
    AffineMapElement(ElementPointer inner, double scale, double offset);

    ValueRange getDisplayRange() const override { return map(inner->getDisplayRange()); }
    ValueRange getValueRange() const override { return map(inner->getValueRange()); }
    double getIncrement(bool coarse) const override { return inner->getIncrement(coarse) * scale; }
    double getDefaultValue() const override { return map(inner->getDefaultValue()); }
    double getValueForText(juce::String text) const override { return map(inner->getValueForText(text)); }
    double getValue() const override { return map(inner->getValue()); }
    void setValue(double value) override;

private:
    double map(double value) const { return value * scale + offset; }
    ValueRange map(ValueRange range) const { return {map(range.start), map(range.end)}; }

    const double scale, offset;
};

// Shows 0 to 1 as -100 to 0 dB, linearly. Valid only over a range that starts at -1 or 0 and ends at 0 or 1.
class AsDBElement final : public FixedDelegatingElement {
public:
    explicit AsDBElement(ElementPointer inner);

    bool isValid() const override { return dbValid; }
    juce::String getTextForValue(double value) const override;
    juce::String getText() const override { return getTextForValue(getValue()); }

private:
    void sourceChanged(ElementChange change) override;
    void subscriptionChanged() override { updateValidity(); }
    bool updateValidity();  // returns whether it has changed

    bool dbValid = false;
};

// Shows the value itself in a number format, such as "%.1f ms".
class DisplayValueElement final : public FixedDelegatingElement {
public:
    DisplayValueElement(ElementPointer inner, const juce::String& format);

    juce::String getTextForValue(double value) const override { return format.apply(value); }
    juce::String getText() const override { return getTextForValue(getValue()); }
    juce::StringArray getHierarchicalTextForValue(double value) const override;
    double getValueForText(juce::String text) const override { return text.getDoubleValue(); }
    bool supportsTextForValue() const override { return true; }
    bool supportsValueForText() const override { return true; }

private:
    const NumberFormat format;
};

// Moves by the fine step even when the coarse one is asked for.
class FineIncrementElement final : public FixedDelegatingElement {
public:
    using FixedDelegatingElement::FixedDelegatingElement;

    double getIncrement(bool) const override { return inner->getIncrement(false); }
};

// A momentary switch: the inner element is at the end of its range during a gesture, then at the start.
class FromGestureElement final : public FixedDelegatingElement {
public:
    using FixedDelegatingElement::FixedDelegatingElement;

    void setGestureActive(bool active) override;
};

// Mirrors the value within its range. Texts for values are the inner element's, unmirrored.
class InvertingElement final : public FixedDelegatingElement {
public:
    using FixedDelegatingElement::FixedDelegatingElement;

    ValueRange getDisplayRange() const override;
    double getDefaultValue() const override { return mirror(inner->getDefaultValue()); }
    double getValue() const override { return mirror(inner->getValue()); }
    void setValue(double value) override { FixedDelegatingElement::setValue(mirror(value)); }

private:
    void sourceChanged(ElementChange change) override;
    double mirror(double value) const;
};

// Is 1 while the inner value isn't 0, and 0 otherwise.
class NonZeroElement final : public ReadOnlyElement {
public:
    using ReadOnlyElement::ReadOnlyElement;

    ValueRange getDisplayRange() const override { return {0.0, 1.0}; }
    ValueRange getValueRange() const override { return {0.0, 1.0}; }
    double getDefaultValue() const override { return inner->getDefaultValue() != 0.0 ? 1.0 : 0.0; }
    double getValue() const override { return inner->getValue() != 0.0 ? 1.0 : 0.0; }
};

}  // namespace Zel
