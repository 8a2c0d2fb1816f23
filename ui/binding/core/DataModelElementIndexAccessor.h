#pragma once

#include <cstdint>

#include "ui/binding/core/NumericDataModel.h"

namespace Zel {

// Reads and writes an element as an index, for menus and buttons. It listens to the element for as long as it
// lives, and forwards the notifications to its owner, which may be null. The element may be null too.
class DataModelElementIndexAccessorBase : public ElementChangeListener, public TypedSignalListener<void> {
public:
    ~DataModelElementIndexAccessorBase() override;
    DataModelElementIndexAccessorBase(const DataModelElementIndexAccessorBase&) = delete;
    DataModelElementIndexAccessorBase& operator=(const DataModelElementIndexAccessorBase&) = delete;

    ElementPointer getElement() const { return element; }

    virtual bool isValid() const { return element && element->isValid(); }
    bool isWritable() const { return element && element->isWritable(); }
    bool supportsTextForValue() const { return element && element->supportsTextForValue(); }

    virtual unsigned valueToIndex(double value) const = 0;
    virtual double indexToValue(unsigned index) const = 0;

    // While the accessor isn't valid these return 0 or nothing.
    unsigned getIndex() const;
    unsigned getMaxIndex() const;
    unsigned getDefaultIndex() const;  // nothing here calls it
    juce::String getName() const;
    juce::String getText() const;
    juce::String getTextForIndex(unsigned index) const;
    juce::StringArray getHierarchicalTextForIndex(unsigned index) const;
    double getValueForText(const juce::String& text) const;  // a value, not an index

    // These need a writable element, whether valid or not.
    void setIndex(unsigned index) const;
    void setGestureActive(bool active) const;

protected:
    DataModelElementIndexAccessorBase(ElementPointer element, ElementListener* owner);

    virtual void forwardChange(ElementChange change);

    const ElementPointer element;

private:
    void handleChange(ElementChange change, const ElementPointer&) final { forwardChange(change); }

    UnicastNotifier<ElementListener> owner;
};

// Counts the fine steps from the start of the element's value range.
class DataModelElementIndexAccessor final : public DataModelElementIndexAccessorBase {
public:
    DataModelElementIndexAccessor(ElementPointer element, ElementListener* owner);

    unsigned valueToIndex(double value) const override;
    double indexToValue(unsigned index) const override;

private:
    double stepSize() const;  // 0 without a valid element
};

// Spreads a given number of alternatives evenly over the element's value range. An empty range is invalid.
class DataModelElementAlternativeIndexAccessor final : public DataModelElementIndexAccessorBase {
public:
    DataModelElementAlternativeIndexAccessor(uint64_t alternativeCount, ElementPointer element,
                                             ElementListener* owner);

    bool isValid() const override { return valid; }
    unsigned valueToIndex(double value) const override;
    double indexToValue(unsigned index) const override;

private:
    void forwardChange(ElementChange change) override;
    bool updateValidity();  // returns whether it has changed

    const uint64_t alternativeCount;
    bool valid = false;
};

}  // namespace Zel
