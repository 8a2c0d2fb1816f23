/*
 * Works out the swept span and its validity again whenever a source or the subscription changes,
 * and then reports what differs. The full sweep follows from the parameter, the amount and the
 * mode, and update narrows it to the part between from and to.
 */
#include "ui/binding/decorators/ModulatedParameterElement.h"

namespace Zel {

ModulatedParameterElement::ModulatedParameterElement(ElementPointer parameter, ElementPointer amount,
                                                     ElementPointer mode, ElementPointer from,
                                                     ElementPointer to)
    : CombiningElement(amount, {parameter, amount, mode, from, to}),
      parameterElement(parameter),
      amountElement(amount),
      modeElement(mode),
      fromElement(from),
      toElement(to) {}

void ModulatedParameterElement::sourceChanged(ElementChange change) {
    using enum ElementChange;
    const ValueRange previousSpan = span;
    const bool wasValid = valid;
    update();
    // Everything already covers a new span and validity, so these extra notices are left out for
    // it.
    if (change != Everything && valid && span != previousSpan) notify(Range);
    if (change != Everything && change != Validity && valid != wasValid) notify(Validity);
    // A source's own Range change isn't passed on, because listeners see only the span, which was
    // compared above.
    if (change != Range) notify(change);
}

void ModulatedParameterElement::update() {
    valid = hasListeners.get() && parameterElement->isValid() && amountElement->isValid();
    const ValueRange sweep = valid ? fullSweep() : ValueRange();
    const double from = valid && fromElement ? fromElement->getValue() : 0.0;
    const double to = valid && toElement ? toElement->getValue() : 1.0;
    // From 0.25 and to 0.5 of a sweep from 0.2 to 0.8 give 0.35 to 0.5. An invalid element gets 0
    // to 0.
    span = {sweep.start + sweep.span() * from, sweep.start + sweep.span() * to};
}

ValueRange ModulatedParameterElement::fullSweep() const {
    const double value = parameterElement->getValue(), amount = amountElement->getValue();
    const double mode = modeElement ? modeElement->getValue() : 0.0;
    // With a value of 0.8 and an amount of 0.5, the four modes give 0.4 to 0.8, 0.3 to 1.3, 0.5 to
    // 0.65, and 1 down to 0.9.
    if (mode < 0.25) return {(1.0 - amount) * value, value};      // from below
    if (mode < 0.5) return {value - amount, value + amount};      // bipolar
    if (mode < 0.75) return {0.5, amount * (value - 0.5) + 0.5};  // from the centre
    return {1.0, 1.0 - (1.0 - value) * amount};                   // from the top
}

}  // namespace Zel
