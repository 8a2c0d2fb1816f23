#pragma once

#include <utility>

#include "ui/binding/core/NumericDataModel.h"

namespace Zel {

// What a control holds of one handle. It keeps the element alive, and returns neutral values while the
// element is missing or invalid. Commands need a writable element, whether valid or not.
class DataModelElementAccessor : public Trackable {
public:
    DataModelElementAccessor() = default;
    // Registers the listener, if there is one, but never removes it: a control may listen through two
    // accessors. A control that binds anew removes its listener from the old element itself.
    DataModelElementAccessor(ElementPointer element, ElementListener* listener)
        : element(std::move(element)) {
        if (this->element && listener) this->element->addListener(listener);
    }

    ElementPointer getElement() const { return element; }

    bool isValid() const { return element && element->isValid(); }
    bool isWritable() const { return element && element->isWritable(); }
    bool supportsTextForValue() const { return element && element->supportsTextForValue(); }
    bool supportsValueForText() const { return element && element->supportsValueForText(); }
    bool supportsRenaming() const { return element && element->supportsRenaming(); }

    double getValue() const { return isValid() ? element->getValue() : 0.0; }
    double getDefaultValue() const { return isValid() ? element->getDefaultValue() : 0.0; }
    ValueRange getDisplayRange() const { return isValid() ? element->getDisplayRange() : ValueRange(); }
    ValueRange getValueRange() const { return isValid() ? element->getValueRange() : ValueRange(); }
    double getIncrement(bool coarse) const { return isValid() ? element->getIncrement(coarse) : 1.0; }

    juce::String getName() const { return isValid() ? element->getName() : juce::String(); }
    juce::String getText() const { return isValid() ? element->getText() : juce::String(); }
    juce::String getTextForValue(double value) const {
        return isValid() && supportsTextForValue() ? element->getTextForValue(value) : juce::String();
    }
    double getValueForText(const juce::String& text) const {
        return isValid() && supportsValueForText() ? element->getValueForText(text) : 0.0;
    }

    std::shared_ptr<ElementInterface::NumericInputDisplayDataInterface> getNumericInputDisplayData() const {
        return isValid() ? element->getNumericInputDisplayData() : nullptr;
    }
    std::shared_ptr<ElementInterface::NameSetterDataInterface> getNameSetterData() const {
        return isValid() ? element->getNameSetterData() : nullptr;
    }
    std::span<const float> getFloatArray() const {
        return isValid() ? element->getFloatArray() : std::span<const float>();
    }

    // These call through a copy of the pointer, because a listener may destroy the accessor meanwhile.
    void setValue(double value) const {
        if (isWritable()) getElement()->setValue(value);
    }
    void setGestureActive(bool active) const {
        if (isWritable()) getElement()->setGestureActive(active);
    }
    void setName(const juce::String& name) const {
        if (supportsRenaming()) getElement()->setName(name);
    }

private:
    ElementPointer element;
};

}  // namespace Zel
