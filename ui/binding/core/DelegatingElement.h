#pragma once

#include <vector>

#include "ui/binding/core/NumericDataModelElement.h"

namespace Zel {

// The base of decorators: it forwards every operation to an inner element, and passes that element's
// notifications on as its own. With a null inner element it is invalid and returns neutral values.
// It subscribes to its sources only while it has listeners itself, so an unused chain costs nothing.
class FixedDelegatingElement : public NumericDataModelElement,
                               public ElementChangeListener,
                               public TypedSignalListener<void> {
public:
    explicit FixedDelegatingElement(ElementPointer inner) : FixedDelegatingElement(inner, {inner}) {}
    ~FixedDelegatingElement() override;

    ValueRange getDisplayRange() const override;
    ValueRange getValueRange() const override;
    double getIncrement(bool coarse) const override;
    double getDefaultValue() const override;
    juce::String getTextForValue(double value) const override;
    juce::String getText() const override;
    double getValueForText(juce::String text) const override;
    juce::StringArray getHierarchicalTextForValue(double value) const override;
    juce::String getName() const override;
    double getValue() const override;
    void setValue(double value) override;
    void setGestureActive(bool active) override;
    bool isValid() const override;
    bool isWritable() const override;
    bool supportsTextForValue() const override;
    bool supportsValueForText() const override;
    std::shared_ptr<NumericInputDisplayDataInterface> getNumericInputDisplayData() const override;
    bool supportsRenaming() const override;
    std::shared_ptr<NameSetterDataInterface> getNameSetterData() const override;
    void setName(juce::String name) override;
    const juce::StringArray* getStringArray() const override;
    std::span<const float> getFloatArray() const override;
    NumericDataModelElement* getUnderlyingElement(int mode) override;

protected:
    // For a decorator that follows several elements. Null sources are skipped.
    FixedDelegatingElement(ElementPointer inner, std::vector<ElementPointer> sources);

    void replaceSources(std::vector<ElementPointer> newSources);
    // For a decorator whose state has to be current whether or not it has listeners.
    void subscribeForLife();

    // Called with the decorator kept alive, and never while it is being constructed or destroyed.
    virtual void sourceChanged(ElementChange change) { notify(change); }
    // Called after subscribing or unsubscribing, so that a decorator can catch up on what it has missed.
    virtual void subscriptionChanged() {}

    ElementPointer inner;

private:
    void handleChange(ElementChange change, const ElementPointer& source) final;
    void subscribeToSources();
    void unsubscribeFromSources();

    std::vector<ElementPointer> sources;
    bool isSubscribedForLife = false;
};

// A decorator whose inner element can be replaced, so that a control stays bound while its target changes.
class DelegatingElement final : public FixedDelegatingElement {
public:
    explicit DelegatingElement(ElementPointer inner);

    ConstProperty<ElementPointer> delegate;  // may be null

    void setGestureActive(bool active) override;

private:
    void retarget(const ElementPointer& target);

    bool gestureActive = false;
};

}  // namespace Zel
