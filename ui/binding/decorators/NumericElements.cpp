/*
 * Reshapes an inner element's values, texts or gestures on the way through. Reads map the inner
 * value outwards, and writes undo the mapping before they go on to the inner element. Where a
 * result depends on the inner range, a change of range may bring a second notification.
 */
#include "ui/binding/decorators/NumericElements.h"

#include <utility>

namespace Zel {

// AffineMapElement

AffineMapElement::AffineMapElement(ElementPointer inner, double scale, double offset)
    : FixedDelegatingElement(std::move(inner)), scale(scale), offset(offset) {}

void AffineMapElement::setValue(double value) {
    // A scale of 0 maps every value to the offset and can't be undone, so the write is dropped.
    // With a scale of 2 and an offset of 1, writing 5 sets 2.
    if (scale != 0.0) FixedDelegatingElement::setValue((value - offset) / scale);
}

// AsDBElement

AsDBElement::AsDBElement(ElementPointer inner) : FixedDelegatingElement(std::move(inner)) {
    updateValidity();
}

juce::String AsDBElement::getTextForValue(double value) const {
    static const NumberFormat decibels("%.1fdB");
    // A value of 0.25 gives 25 - 100, shown as "-75.0dB".
    return decibels.apply(value * 100.0 - 100.0);
}

bool AsDBElement::updateValidity() {
    const auto [start, end] = inner->getValueRange();
    const bool isNowValid = inner->isValid() && (start == 0.0 || start == -1.0) && (end == 0.0 || end == 1.0);
    return std::exchange(dbValid, isNowValid) != isNowValid;
}

void AsDBElement::sourceChanged(ElementChange change) {
    using enum ElementChange;
    if (change == Everything) updateValidity();
    if ((change == Range || change == Validity) && updateValidity()) notify(Validity);
    // Inner validity isn't passed on as such: listeners hear of it above, and only when this
    // element's own has changed.
    if (change != Validity) notify(change);
}

// DisplayValueElement

DisplayValueElement::DisplayValueElement(ElementPointer inner, const juce::String& format)
    : FixedDelegatingElement(std::move(inner)), format(format) {}

juce::StringArray DisplayValueElement::getHierarchicalTextForValue(double value) const {
    return juce::StringArray(getTextForValue(value));
}

// FromGestureElement

void FromGestureElement::setGestureActive(bool active) {
    const ElementPointer target = inner;  // a listener may destroy this decorator meanwhile
    if (active) {
        target->setGestureActive(true);
        // The gesture begins before this write and ends after the closing one, so both fall inside
        // it.
        target->setValue(target->getValueRange().end);
    } else {
        target->setValue(target->getValueRange().start);
        target->setGestureActive(false);
    }
}

// InvertingElement

double InvertingElement::mirror(double value) const {
    const ValueRange range = inner->getValueRange();
    // Within 2 to 10, 3 becomes 9. Mirroring twice gives the value back, so reads and writes share
    // this method.
    return range.start + range.end - value;
}

ValueRange InvertingElement::getDisplayRange() const {
    const ValueRange range = inner->getDisplayRange();
    // Mirroring reverses the order, so the ends swap: 2 to 4 within 0 to 10 becomes 6 to 8.
    return {mirror(range.end), mirror(range.start)};
}

void InvertingElement::sourceChanged(ElementChange change) {
    notify(change);
    // The mirrored value is computed from the range, so it can move while the inner value stays.
    if (change == ElementChange::Range) notify(ElementChange::Value);
}

}  // namespace Zel
