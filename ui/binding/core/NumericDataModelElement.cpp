#include "ui/binding/core/NumericDataModelElement.h"

namespace Zel {

NumericDataModelElement::~NumericDataModelElement() {
    hasListeners.set(false);
}

void NumericDataModelElement::addListener(ElementListener* listener) {
    startTracking(listener);
    hasListeners.set(true);
    // This comes last, because the listener may still be under construction.
    listeners.addListener(listener);
}

void NumericDataModelElement::removeListener(ElementListener* listener) {
    listeners.removeListener(listener);
    stopTracking(listener);
    hasListeners.set(isTrackingAnything());
}

juce::StringArray NumericDataModelElement::getHierarchicalTextForValue(double value) const {
    return juce::StringArray(getTextForValue(value));
}

void NumericDataModelElement::notify(std::initializer_list<ElementChange> changes) {
    if (const ElementPointer self = weak_from_this().lock())
        for (const ElementChange change : changes) listeners.notify(listenerOperationFor(change), self);
}

bool elementsAreEquivalent(const ElementPointer& a, const ElementPointer& b, int mode) {
    if (a == b) return true;
    return a && b && a->getUnderlyingElement(mode)->isEquivalentTo(b->getUnderlyingElement(mode), mode);
}

}  // namespace Zel
