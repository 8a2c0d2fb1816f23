#pragma once

#include <juce_core/juce_core.h>

#include <memory>
#include <span>

#include "ui/binding/core/ValueRange.h"

namespace juce {
class TextEditor;
}

namespace Zel {

class NumericDataModelElement;
using ElementPointer = std::shared_ptr<NumericDataModelElement>;

// How far a comparison of two elements looks through their decorators.
enum EquivalenceMode : int {
    sameElement = 0,  // through caches only
    sameChoices = 1,  // through decorators too, except those that carry replacement strings
    sameQuantity = 2  // through all decorators
};

// One value that a control can show and edit: a host parameter, a local setting, a constant, or a decorated
// view of another element. Message thread only.
class ElementInterface {
public:
    // Describes a value for numeric entry, in the units of its display text.
    class NumericInputDisplayDataInterface {
    public:
        virtual ~NumericInputDisplayDataInterface() = default;
        virtual double getMinimum() const = 0;
        virtual double getMaximum() const = 0;
        virtual double getCoarseIncrement() const = 0;
        virtual double getFineIncrement() const = 0;
        virtual int getNumDecimalPlaces() const = 0;
        virtual juce::String getUnit() const = 0;  // as it follows the number, leading space included
        virtual double getValueForText(juce::String text) const = 0;
    };

    // Describes how a new name may be typed.
    class NameSetterDataInterface {
    public:
        virtual ~NameSetterDataInterface() = default;
        virtual juce::String getAllowedCharacters() const = 0;
        virtual bool allowsEmptyName() const = 0;
        virtual bool trimsWhitespace() const = 0;
        // Returns the part of the typed text that may be inserted.
        virtual juce::String filterNewText(juce::TextEditor& editor, const juce::String& newText) = 0;
    };

    virtual ~ElementInterface() = default;

    virtual ValueRange getDisplayRange() const = 0;  // in which controls show the value
    virtual ValueRange getValueRange() const = 0;    // of getValue and setValue
    virtual double getIncrement(bool coarse) const = 0;
    virtual double getDefaultValue() const = 0;

    virtual juce::String getTextForValue(double value) const = 0;
    virtual juce::String getText() const = 0;
    virtual double getValueForText(juce::String text) const = 0;
    // The text split into menu levels, outermost first.
    virtual juce::StringArray getHierarchicalTextForValue(double value) const = 0;
    virtual juce::String getName() const = 0;

    virtual double getValue() const = 0;
    virtual void setValue(double value) = 0;
    virtual void setGestureActive(bool active) = 0;  // true while the user holds a control

    virtual bool isValid() const = 0;  // controls treat an invalid element as unavailable
    virtual bool isWritable() const = 0;
    virtual bool supportsTextForValue() const = 0;
    virtual bool supportsValueForText() const = 0;
    virtual std::shared_ptr<NumericInputDisplayDataInterface> getNumericInputDisplayData() const = 0;

    virtual bool supportsRenaming() const = 0;
    virtual std::shared_ptr<NameSetterDataInterface> getNameSetterData() const = 0;
    virtual void setName(juce::String name) = 0;

    // Both results are only good until the element changes.
    virtual const juce::StringArray* getStringArray() const = 0;
    virtual std::span<const float> getFloatArray() const = 0;

    // The mode is an EquivalenceMode. elementsAreEquivalent combines the two.
    virtual bool isEquivalentTo(NumericDataModelElement* other, int mode) = 0;
    virtual NumericDataModelElement* getUnderlyingElement(int mode) = 0;
};

}  // namespace Zel
