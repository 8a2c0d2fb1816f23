#include "ui/binding/core/DelegatingElement.h"

#include <utility>

namespace Zel {

FixedDelegatingElement::FixedDelegatingElement(ElementPointer inner, std::vector<ElementPointer> sources)
    : inner(std::move(inner)), sources(std::move(sources)) {
    hasListeners.connect(this, [this](bool isListenedTo) {
        if (isSubscribedForLife) return;
        isListenedTo ? subscribeToSources() : unsubscribeFromSources();
        if (!weak_from_this().expired()) subscriptionChanged();
    });
}

FixedDelegatingElement::~FixedDelegatingElement() {
    unsubscribeFromSources();
}

// Subscription

void FixedDelegatingElement::subscribeToSources() {
    for (const ElementPointer& source : sources)
        if (source) source->addListener(this);
}

void FixedDelegatingElement::unsubscribeFromSources() {
    for (const ElementPointer& source : sources)
        if (source) source->removeListener(this);
}

void FixedDelegatingElement::replaceSources(std::vector<ElementPointer> newSources) {
    unsubscribeFromSources();
    sources = std::move(newSources);
    if (hasListeners.get()) subscribeToSources();
}

void FixedDelegatingElement::subscribeForLife() {
    isSubscribedForLife = true;
    subscribeToSources();
}

void FixedDelegatingElement::handleChange(ElementChange change, const ElementPointer& source) {
    if (const ElementPointer self = weak_from_this().lock()) sourceChanged(change);
}

// Forwarding. Writes hold on to the inner element, because their listeners may replace or release it.

ValueRange FixedDelegatingElement::getDisplayRange() const {
    return inner ? inner->getDisplayRange() : ValueRange();
}
ValueRange FixedDelegatingElement::getValueRange() const {
    return inner ? inner->getValueRange() : ValueRange();
}
double FixedDelegatingElement::getIncrement(bool coarse) const {
    return inner ? inner->getIncrement(coarse) : 1.0;
}
double FixedDelegatingElement::getDefaultValue() const {
    return inner ? inner->getDefaultValue() : 0.0;
}
juce::String FixedDelegatingElement::getTextForValue(double value) const {
    return inner ? inner->getTextForValue(value) : juce::String();
}
juce::String FixedDelegatingElement::getText() const {
    return inner ? inner->getText() : juce::String();
}
double FixedDelegatingElement::getValueForText(juce::String text) const {
    return inner ? inner->getValueForText(text) : 0.0;
}
juce::StringArray FixedDelegatingElement::getHierarchicalTextForValue(double value) const {
    return inner ? inner->getHierarchicalTextForValue(value) : juce::StringArray();
}
juce::String FixedDelegatingElement::getName() const {
    return inner ? inner->getName() : juce::String();
}
double FixedDelegatingElement::getValue() const {
    return inner ? inner->getValue() : 0.0;
}
void FixedDelegatingElement::setValue(double value) {
    if (const ElementPointer target = inner) target->setValue(value);
}
void FixedDelegatingElement::setGestureActive(bool active) {
    if (const ElementPointer target = inner) target->setGestureActive(active);
}
bool FixedDelegatingElement::isValid() const {
    return inner && inner->isValid();
}
bool FixedDelegatingElement::isWritable() const {
    return inner && inner->isWritable();
}
bool FixedDelegatingElement::supportsTextForValue() const {
    return inner && inner->supportsTextForValue();
}
bool FixedDelegatingElement::supportsValueForText() const {
    return inner && inner->supportsValueForText();
}
std::shared_ptr<ElementInterface::NumericInputDisplayDataInterface>
FixedDelegatingElement::getNumericInputDisplayData() const {
    return inner ? inner->getNumericInputDisplayData() : nullptr;
}
bool FixedDelegatingElement::supportsRenaming() const {
    return inner && inner->supportsRenaming();
}
std::shared_ptr<ElementInterface::NameSetterDataInterface> FixedDelegatingElement::getNameSetterData() const {
    return inner ? inner->getNameSetterData() : nullptr;
}
void FixedDelegatingElement::setName(juce::String name) {
    if (const ElementPointer target = inner) target->setName(name);
}
const juce::StringArray* FixedDelegatingElement::getStringArray() const {
    return inner ? inner->getStringArray() : nullptr;
}
std::span<const float> FixedDelegatingElement::getFloatArray() const {
    return inner ? inner->getFloatArray() : std::span<const float>();
}
NumericDataModelElement* FixedDelegatingElement::getUnderlyingElement(int mode) {
    return inner && (mode == sameChoices || mode == sameQuantity) ? inner->getUnderlyingElement(mode) : this;
}

// DelegatingElement

DelegatingElement::DelegatingElement(ElementPointer inner) : FixedDelegatingElement(inner), delegate(inner) {
    delegate.connect(this, &DelegatingElement::retarget);
}

void DelegatingElement::setGestureActive(bool active) {
    gestureActive = active;
    FixedDelegatingElement::setGestureActive(active);
}

void DelegatingElement::retarget(const ElementPointer& target) {
    const ElementPointer self = weak_from_this().lock();  // listeners may release this element
    const ElementPointer previous = std::exchange(inner, target);
    replaceSources({target});
    // A gesture moves along, or the host would never see it end.
    if (gestureActive && previous) previous->setGestureActive(false);
    if (gestureActive && target) target->setGestureActive(true);
    notify(ElementChange::Everything);
}

}  // namespace Zel
