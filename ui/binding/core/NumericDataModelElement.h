#pragma once

#include <initializer_list>

#include "plugin/signals/Notifier.h"
#include "plugin/signals/Property.h"
#include "ui/binding/core/ElementInterface.h"
#include "ui/binding/core/ElementListener.h"
#include "ui/binding/core/MultiTracker.h"

namespace Zel {

// The base of every element: it keeps the listeners. Elements are made with std::make_shared; an element and
// its listeners may be destroyed in any order, and listeners aren't notified of the element's end.
class NumericDataModelElement : public std::enable_shared_from_this<NumericDataModelElement>,
                                public ElementInterface,
                                private MultiTracker {
public:
    ~NumericDataModelElement() override;

    // A first listener may wake the element up and so change it. That listener isn't notified of this: read
    // the element after adding it. Adding a listener twice, or removing an unknown one, does nothing.
    void addListener(ElementListener* listener);
    void removeListener(ElementListener* listener);

    // Elements and models follow their sources only while this is true.
    ConstProperty<bool, NumericDataModelElement> hasListeners;

    juce::String getText() const override { return getTextForValue(getValue()); }
    juce::StringArray getHierarchicalTextForValue(double value) const override;
    bool isEquivalentTo(NumericDataModelElement* other, int mode) override { return this == other; }
    NumericDataModelElement* getUnderlyingElement(int mode) override { return this; }

protected:
    // A listener may release the last reference to the element, which then dies as these return. An element
    // that is being constructed or destroyed notifies nobody.
    void notify(ElementChange change) { notify({change}); }
    void notify(std::initializer_list<ElementChange> changes);

private:
    void trackedObjectDestroyed(Trackable*) override { hasListeners.set(isTrackingAnything()); }

    Notifier<ElementListener> listeners;
};

// Whether two elements, either of which may be null, stand for the same thing under an EquivalenceMode.
bool elementsAreEquivalent(const ElementPointer& a, const ElementPointer& b, int mode);

// The base of elements that hold or compute their own value. By default they have no texts and ignore writes.
class SimpleBaseNumericDataModelElement : public NumericDataModelElement {
public:
    ValueRange getDisplayRange() const override { return getValueRange(); }
    double getIncrement(bool coarse) const override { return 1.0; }
    double getDefaultValue() const override { return 0.0; }
    juce::String getTextForValue(double value) const override { return {}; }
    double getValueForText(juce::String text) const override { return 0.0; }
    juce::String getName() const override { return {}; }
    void setValue(double value) override {}
    void setGestureActive(bool active) override {}
    bool isWritable() const override { return isValid(); }
    bool supportsValueForText() const override { return false; }
    std::shared_ptr<NumericInputDisplayDataInterface> getNumericInputDisplayData() const override {
        return nullptr;
    }
    bool supportsRenaming() const override { return false; }
    std::shared_ptr<NameSetterDataInterface> getNameSetterData() const override { return nullptr; }
    void setName(juce::String name) override {}
    const juce::StringArray* getStringArray() const override { return nullptr; }
    std::span<const float> getFloatArray() const override { return {}; }
};

}  // namespace Zel
