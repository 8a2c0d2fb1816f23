#include "ui/binding/models/CachingElement.h"

#include <utility>

namespace Zel {

namespace {

// Returns whether the value differs from the cached one.
template <class T>
bool updateCached(T& cached, const T& value) {
    return std::exchange(cached, value) != value;
}

}  // namespace

CachingElement::CachingElement(ElementPointer inner) : FixedDelegatingElement(std::move(inner)) {
    refresh();
}

// Keeping the cache current

void CachingElement::refresh() {
    ranges.reset();
    text.reset();
    numericInputData.reset();
    nameSetterData.reset();
    name = inner->getName();
    value = inner->getValue();
    valid = inner->isValid();
    writable = inner->isWritable();
    hasTextForValue = inner->supportsTextForValue();
    hasValueForText = inner->supportsValueForText();
    renamable = inner->supportsRenaming();
}

void CachingElement::subscriptionChanged() {
    if (hasListeners.get()) refresh();
}

void CachingElement::sourceChanged(ElementChange change) {
    if (update(change)) notify(change);
}

bool CachingElement::update(ElementChange change) {
    switch (change) {
        case ElementChange::Value:
            text.reset();
            return updateCached(value, inner->getValue());
        case ElementChange::Range:
            numericInputData.reset();
            return std::exchange(ranges, std::nullopt).has_value();
        case ElementChange::Text:
            hasTextForValue = inner->supportsTextForValue();
            hasValueForText = inner->supportsValueForText();
            numericInputData.reset();
            text.reset();
            return true;
        case ElementChange::Name:
            return updateCached(name, inner->getName());
        case ElementChange::Validity: {
            text.reset();
            const bool validityChanged = updateCached(valid, inner->isValid());
            return updateCached(writable, inner->isWritable()) || validityChanged;
        }
        case ElementChange::Everything:
            refresh();
            return true;
        default:
            return true;
    }
}

// Reading

const CachingElement::Ranges& CachingElement::getRanges() const {
    if (!ranges)
        ranges = Ranges{inner->getDisplayRange(), inner->getValueRange(), inner->getIncrement(false),
                        inner->getIncrement(true), inner->getDefaultValue()};
    return *ranges;
}

double CachingElement::getIncrement(bool coarse) const {
    return coarse ? getRanges().coarseIncrement : getRanges().fineIncrement;
}

juce::String CachingElement::getText() const {
    if (!text) text = inner->getText();
    return *text;
}

auto CachingElement::getNumericInputDisplayData() const -> std::shared_ptr<NumericInputDisplayDataInterface> {
    if (!numericInputData) numericInputData = inner->getNumericInputDisplayData();
    return *numericInputData;
}

auto CachingElement::getNameSetterData() const -> std::shared_ptr<NameSetterDataInterface> {
    if (!nameSetterData) nameSetterData = inner->getNameSetterData();
    return *nameSetterData;
}

const juce::StringArray* CachingElement::getStringArray() const {
    return valid ? inner->getStringArray() : nullptr;
}

std::span<const float> CachingElement::getFloatArray() const {
    return valid ? inner->getFloatArray() : std::span<const float>();
}

bool CachingElement::isEquivalentTo(NumericDataModelElement* other, int mode) {
    return inner->isEquivalentTo(other, mode);
}

NumericDataModelElement* CachingElement::getUnderlyingElement(int mode) {
    return inner->getUnderlyingElement(mode);
}

// Writing

void CachingElement::setValue(double newValue) {
    // Without listeners the cached value may be stale, and is no reason to drop a write.
    if (!valid || !writable || (newValue == value && newValue == inner->getValue())) return;
    const ElementPointer self = shared_from_this();  // listeners may release this element
    inner->setValue(newValue);
    sourceChanged(ElementChange::Value);
}

void CachingElement::setGestureActive(bool active) {
    if (valid) FixedDelegatingElement::setGestureActive(active);
}

void CachingElement::setName(juce::String newName) {
    if (valid && renamable && newName != name) FixedDelegatingElement::setName(newName);
}

}  // namespace Zel
