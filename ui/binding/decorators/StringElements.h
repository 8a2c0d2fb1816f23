#pragma once

#include <optional>
#include <vector>

#include "ui/binding/core/DataModelElementIndexAccessor.h"
#include "ui/binding/core/DelegatingElement.h"

// Decorators that change the texts of an inner element.
namespace Zel {

// The base of decorators that present their inner element as the positions 0, 1, 2 and so on in a list. While
// that list is empty they are transparent.
class ListElement : public FixedDelegatingElement {
public:
    using FixedDelegatingElement::FixedDelegatingElement;

    ValueRange getDisplayRange() const final;
    ValueRange getValueRange() const final;
    double getIncrement(bool coarse) const final;

protected:
    virtual size_t listSize() const = 0;
    bool isTransparent() const { return listSize() == 0; }
};

// Turns an element into a choice among texts that the page supplies, spread evenly over its range.
class AlternativeStringReplacingElement final : public ListElement {
public:
    using ListElement::ListElement;

    void setAlternatives(const std::vector<juce::String>& newAlternatives);
    void clearAlternatives() { setAlternatives({}); }

    double getDefaultValue() const override;
    juce::String getTextForValue(double value) const override;
    juce::String getText() const override;
    juce::StringArray getHierarchicalTextForValue(double value) const override;
    double getValue() const override;
    void setValue(double value) override;
    bool supportsTextForValue() const override;
    bool isEquivalentTo(NumericDataModelElement* other, int mode) override;
    NumericDataModelElement* getUnderlyingElement(int mode) override;

private:
    size_t listSize() const override { return alternatives.size(); }

    std::vector<juce::String> alternatives;
};

// Turns a choice with gaps into one among the entries that have a text. A value in a gap reads as the entry
// before it.
class FilterEmptyStringsElement final : public ListElement {
public:
    explicit FilterEmptyStringsElement(ElementPointer inner);

    double getDefaultValue() const override { return positionOf(inner->getDefaultValue()); }
    juce::String getTextForValue(double value) const override;
    double getValueForText(juce::String text) const override;
    juce::StringArray getHierarchicalTextForValue(double value) const override;
    double getValue() const override { return positionOf(inner->getValue()); }
    void setValue(double value) override;

private:
    size_t listSize() const override { return keptIndices.size(); }
    void sourceChanged(ElementChange change) override;

    void rebuild();
    double positionOf(double innerValue) const;
    std::optional<unsigned> keptIndexAt(double position) const;

    const DataModelElementIndexAccessor selector;
    std::vector<unsigned> keptIndices;  // of the selector, ascending
};

// Puts a fixed text before or after every text, and strips it from typed input.
class PrefixSuffixElement final : public FixedDelegatingElement {
public:
    PrefixSuffixElement(ElementPointer inner, bool isPrefix, juce::String affix);

    juce::String getTextForValue(double value) const override;
    juce::String getText() const override { return withAffix(inner->getText()); }
    double getValueForText(juce::String text) const override;
    juce::StringArray getHierarchicalTextForValue(double value) const override;

private:
    juce::String withAffix(const juce::String& text) const { return isPrefix ? affix + text : text + affix; }

    const bool isPrefix;
    const juce::String affix;
};

}  // namespace Zel
