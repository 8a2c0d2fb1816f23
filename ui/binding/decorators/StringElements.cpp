/*
 * Presents an inner element as a list of choices, or changes its texts. A list element shows
 * positions from 0 upwards as its value, and converts between them and inner values on each read
 * and write; while it is transparent, those calls go to the inner element as they are. One list
 * brings its own texts, another keeps only the inner choices that have a text, and the affix
 * decorator leaves values alone.
 */
#include "ui/binding/decorators/StringElements.h"

#include <algorithm>
#include <utility>

#include "ui/binding/core/IndexMapping.h"

namespace Zel {

// ListElement

ValueRange ListElement::getDisplayRange() const {
    return isTransparent() ? FixedDelegatingElement::getDisplayRange() : getValueRange();
}

ValueRange ListElement::getValueRange() const {
    // The range holds positions, so a list of three choices runs from 0 to 2 whatever the inner
    // range is.
    return isTransparent() ? FixedDelegatingElement::getValueRange()
                           : ValueRange{0.0, double(listSize() - 1)};
}

double ListElement::getIncrement(bool coarse) const {
    return isTransparent() ? FixedDelegatingElement::getIncrement(coarse) : 1.0;
}

// AlternativeStringReplacingElement

void AlternativeStringReplacingElement::setAlternatives(const std::vector<juce::String>& newAlternatives) {
    if (alternatives == newAlternatives) return;
    alternatives = newAlternatives;
    // The range, the default, the value and the texts all depend on the list, so a single notice
    // covers them together.
    notify(ElementChange::Everything);
}

double AlternativeStringReplacingElement::getDefaultValue() const {
    return isTransparent() ? ListElement::getDefaultValue() : 0.0;
}

juce::String AlternativeStringReplacingElement::getTextForValue(double value) const {
    if (isTransparent()) return ListElement::getTextForValue(value);
    return alternatives[truncateToIndex(value, listSize())];
}

juce::String AlternativeStringReplacingElement::getText() const {
    return isTransparent() ? ListElement::getText() : getTextForValue(getValue());
}

juce::StringArray AlternativeStringReplacingElement::getHierarchicalTextForValue(double value) const {
    if (isTransparent()) return ListElement::getHierarchicalTextForValue(value);
    return juce::StringArray(getTextForValue(value));
}

double AlternativeStringReplacingElement::getValue() const {
    const double innerValue = ListElement::getValue();
    // The inner value is turned into a position in the list here, and setValue does the reverse.
    return isTransparent() ? innerValue : AlternativesMapping(inner, listSize()).valueToIndex(innerValue);
}

void AlternativeStringReplacingElement::setValue(double value) {
    if (isTransparent()) return ListElement::setValue(value);
    // A NaN stands for no choice, so the write is dropped instead of being turned into an index.
    if (std::isnan(value)) return;
    const auto index = unsigned(truncateToIndex(value, listSize()));
    ListElement::setValue(AlternativesMapping(inner, listSize()).indexToValue(index));
}

bool AlternativeStringReplacingElement::supportsTextForValue() const {
    return !isTransparent() || ListElement::supportsTextForValue();
}

bool AlternativeStringReplacingElement::isEquivalentTo(NumericDataModelElement* other, int mode) {
    if (other == this) return true;
    const auto* const replacing = dynamic_cast<AlternativeStringReplacingElement*>(other);
    // Equal texts aren't enough: the inner elements must be equivalent as well. The cast gives
    // null for a null or different element, which then counts as not equivalent.
    return (mode == sameChoices || mode == sameQuantity) && replacing &&
           replacing->alternatives == alternatives && elementsAreEquivalent(inner, replacing->inner, mode);
}

NumericDataModelElement* AlternativeStringReplacingElement::getUnderlyingElement(int mode) {
    // Replaced texts make this a set of choices of its own, so only the other modes look through
    // to the inner element.
    return mode == sameChoices && !isTransparent() ? this : ListElement::getUnderlyingElement(mode);
}

// FilterEmptyStringsElement

FilterEmptyStringsElement::FilterEmptyStringsElement(ElementPointer inner)
    : ListElement(inner), selector(inner, nullptr) {
    subscribeForLife();
    // The getters read the kept indices without filling them, so the list must be built before the
    // first call.
    rebuild();
}

void FilterEmptyStringsElement::sourceChanged(ElementChange change) {
    using enum ElementChange;
    // A Value change leaves the texts alone and needs no new list. Rebuilding comes before the
    // notice, so that listeners who read back find the new positions.
    if (change == Range || change == Text || change == Validity || change == Everything) rebuild();
    notify(change);
}

void FilterEmptyStringsElement::rebuild() {
    keptIndices.clear();
    // An element without texts leaves the list empty.
    if (!selector.supportsTextForValue()) return;
    // The texts "A", "" and "B" keep the indices 0 and 2. They are added in rising order, on which
    // the search in positionOf relies.
    for (unsigned index = 0, last = selector.getMaxIndex(); index <= last; ++index)
        if (selector.getTextForIndex(index).isNotEmpty()) keptIndices.push_back(index);
}

double FilterEmptyStringsElement::positionOf(double innerValue) const {
    if (isTransparent()) return innerValue;
    // Finds the last kept index that isn't above the inner one. With 0, 2 and 5 kept, an inner
    // index of 3 gives position 1, which is index 2. An inner index below the first kept one gives
    // position 0.
    const auto after = std::ranges::upper_bound(keptIndices, selector.valueToIndex(innerValue));
    return std::max(0.0, double(after - keptIndices.begin()) - 1.0);
}

std::optional<unsigned> FilterEmptyStringsElement::keptIndexAt(double position) const {
    const double whole = std::trunc(position);
    // The fraction is cut off, so 1.9 means position 1. A NaN fails both comparisons and gives no
    // index, like a position outside the list.
    if (whole >= 0.0 && whole < double(listSize())) return keptIndices[size_t(whole)];
    return std::nullopt;
}

juce::String FilterEmptyStringsElement::getTextForValue(double value) const {
    const auto index = keptIndexAt(value);
    // Without a kept index the value goes to the inner element unconverted.
    return index ? selector.getTextForIndex(*index) : inner->getTextForValue(value);
}

double FilterEmptyStringsElement::getValueForText(juce::String text) const {
    // The inner element reads the text as one of its own values, which must then become a
    // position. The text of a dropped choice therefore leads to a kept neighbour.
    return positionOf(inner->getValueForText(text));
}

juce::StringArray FilterEmptyStringsElement::getHierarchicalTextForValue(double value) const {
    const auto index = keptIndexAt(value);
    return index ? selector.getHierarchicalTextForIndex(*index) : inner->getHierarchicalTextForValue(value);
}

void FilterEmptyStringsElement::setValue(double value) {
    if (isTransparent()) return ListElement::setValue(value);
    // A position outside the list is ignored, so the inner element keeps its value.
    if (const auto index = keptIndexAt(value)) selector.setIndex(*index);
}

// PrefixSuffixElement

PrefixSuffixElement::PrefixSuffixElement(ElementPointer inner, bool isPrefix, juce::String affix)
    : FixedDelegatingElement(std::move(inner)), isPrefix(isPrefix), affix(std::move(affix)) {}

juce::String PrefixSuffixElement::getTextForValue(double value) const {
    return withAffix(inner->getTextForValue(value));
}

double PrefixSuffixElement::getValueForText(juce::String text) const {
    // The affix is removed only where it is present: with the suffix " ms", both "5 ms" and "5"
    // reach the inner element as "5".
    if (isPrefix && text.startsWith(affix)) text = text.substring(affix.length());
    if (!isPrefix && text.endsWith(affix)) text = text.dropLastCharacters(affix.length());
    return inner->getValueForText(text);
}

juce::StringArray PrefixSuffixElement::getHierarchicalTextForValue(double value) const {
    juce::StringArray levels = inner->getHierarchicalTextForValue(value);
    // Only the last level carries the affix. For an empty array the last index is -1, and the
    // array stays empty.
    if (const int last = levels.size() - 1; last >= 0) levels.set(last, withAffix(levels[last]));
    return levels;
}

}  // namespace Zel
