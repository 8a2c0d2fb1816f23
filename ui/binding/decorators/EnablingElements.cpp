/*
 * Caches whether the inner element's alternative lies in the band, and works it out again on each
 * inner change, so that listeners hear of a change of validity as well as of the change itself.
 */
#include "ui/binding/decorators/EnablingElements.h"

#include <utility>

#include "ui/binding/core/IndexMapping.h"

namespace Zel {

RangedEnablingElement::RangedEnablingElement(int64_t low, int64_t high, int64_t count, ElementPointer inner)
    : FixedDelegatingElement(std::move(inner)), low(low), high(high), count(count) {
    subscribeForLife();
    enabled = isInBand();
}

bool RangedEnablingElement::isInBand() const {
    const int64_t index = AlternativesMapping(inner, uint64_t(count)).valueToIndex(inner->getValue());
    return inner->isValid() && low <= index && index <= high;
}

void RangedEnablingElement::sourceChanged(ElementChange change) {
    const bool wasEnabled = std::exchange(enabled, isInBand());
    // An inner Validity change is passed on below anyway, so announcing it here too would notify
    // twice.
    if (enabled != wasEnabled && change != ElementChange::Validity) notify(ElementChange::Validity);
    notify(change);
}

}  // namespace Zel
