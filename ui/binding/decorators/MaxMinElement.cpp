/*
 * Keeps a cached choice between two elements: the inner element is the winner, which supplies the
 * texts, and the result is its value. updateCompatibility must run before select, because select
 * reads the flag that it sets and drops the inner element when the two disagree.
 */
#include "ui/binding/decorators/MaxMinElement.h"

#include <utility>

namespace Zel {

MaxMinElement::MaxMinElement(ElementPointer first, ElementPointer second, bool isMax)
    : CombiningElement(nullptr, {first, second}), first(first), second(second), isMax(isMax) {}

bool MaxMinElement::supportsTextForValue() const {
    return first->supportsTextForValue() && second->supportsTextForValue();
}

bool MaxMinElement::supportsValueForText() const {
    return first->supportsValueForText() && second->supportsValueForText();
}

void MaxMinElement::sourceChanged(ElementChange change) {
    using enum ElementChange;
    switch (change) {
        case Value:
            // A change in the losing element leaves the result as it was, and so isn't reported.
            if (select()) notify(Value);
            return;
        case Range:
        case Validity:
            if (updateCompatibility()) {
                if (select()) notify(Value);
                // A Validity change is passed on after the switch, so only a Range change needs
                // this extra notice.
                if (change != Validity) notify(Validity);
            }
            break;
        case Everything:
            updateAll();
            break;
        case Text:
        case Name:
            break;
        case StringArray:
        case FloatArray:
            return;
    }
    notify(change);
}

void MaxMinElement::updateAll() {
    updateCompatibility();
    select();
}

bool MaxMinElement::updateCompatibility() {
    // The validity tests come first, so the ranges and steps are compared only between two valid
    // elements.
    const bool agree = hasListeners.get() && first->isValid() && second->isValid() &&
                       first->getDisplayRange() == second->getDisplayRange() &&
                       first->getValueRange() == second->getValueRange() &&
                       first->getIncrement(false) == second->getIncrement(false) &&
                       first->getDefaultValue() == second->getDefaultValue();
    return std::exchange(compatible, agree) != agree;
}

bool MaxMinElement::select() {
    // The reset to 0 isn't reported as a new value; the caller reports the lost validity instead.
    if (!compatible) {
        inner = nullptr;
        result = 0.0;
        return false;
    }
    const double a = first->getValue(), b = second->getValue();
    // For 0.3 and 0.8, the maximum takes the second and the minimum the first.
    const bool secondWins = isMax ? b > a : b < a;
    const double chosen = secondWins ? b : a;
    inner = secondWins ? second : first;
    return std::exchange(result, chosen) != chosen;
}

}  // namespace Zel
