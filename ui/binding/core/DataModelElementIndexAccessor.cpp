/*
 * Translates between the values of an element and indices. The base class guards reads with
 * isValid and writes with isWritable, leaves the arithmetic to the virtual valueToIndex and
 * indexToValue, and passes the element's notifications on to the owner. One subclass counts
 * increments from the start of the range; the other delegates to AlternativesMapping and keeps a
 * validity flag of its own, which it refreshes before a notification goes out.
 */
#include "ui/binding/core/DataModelElementIndexAccessor.h"

#include <utility>

#include "ui/binding/core/IndexMapping.h"

namespace Zel {

DataModelElementIndexAccessorBase::DataModelElementIndexAccessorBase(ElementPointer element,
                                                                     ElementListener* owner)
    : element(std::move(element)), owner(owner) {
    // The parameter hides the member and has been moved from, so the member is named explicitly.
    if (this->element) this->element->addListener(this);
}

DataModelElementIndexAccessorBase::~DataModelElementIndexAccessorBase() {
    // The element is shared and may outlive this accessor, so it must not keep the pointer.
    if (element) element->removeListener(this);
}

unsigned DataModelElementIndexAccessorBase::getIndex() const {
    return isValid() ? valueToIndex(element->getValue()) : 0;
}

unsigned DataModelElementIndexAccessorBase::getMaxIndex() const {
    // The index of the range's end, not a count: a range of 0 to 10 in steps of 2 gives 5, for six
    // indices.
    return isValid() ? valueToIndex(element->getValueRange().end) : 0;
}

unsigned DataModelElementIndexAccessorBase::getDefaultIndex() const {
    return isValid() ? valueToIndex(element->getDefaultValue()) : 0;
}

juce::String DataModelElementIndexAccessorBase::getName() const {
    return isValid() ? element->getName() : juce::String();
}

juce::String DataModelElementIndexAccessorBase::getText() const {
    return isValid() ? element->getText() : juce::String();
}

juce::String DataModelElementIndexAccessorBase::getTextForIndex(unsigned index) const {
    if (!isValid() || !supportsTextForValue()) return {};
    return element->getTextForValue(indexToValue(index));
}

juce::StringArray DataModelElementIndexAccessorBase::getHierarchicalTextForIndex(unsigned index) const {
    if (!isValid() || !supportsTextForValue()) return {};
    return element->getHierarchicalTextForValue(indexToValue(index));
}

double DataModelElementIndexAccessorBase::getValueForText(const juce::String& text) const {
    return isValid() && element->supportsValueForText() ? element->getValueForText(text) : 0.0;
}

void DataModelElementIndexAccessorBase::setIndex(unsigned index) const {
    // getElement returns a copy of the pointer, which keeps the element alive if a listener
    // destroys this accessor during the call.
    if (isWritable()) getElement()->setValue(indexToValue(index));
}

void DataModelElementIndexAccessorBase::setGestureActive(bool active) const {
    if (isWritable()) getElement()->setGestureActive(active);
}

void DataModelElementIndexAccessorBase::forwardChange(ElementChange change) {
    // The owner may destroy this accessor in any of the calls.
    const TrackingPointer<DataModelElementIndexAccessorBase> self(this);
    owner.notify(listenerOperationFor(change), element);
    // A range change goes on to send the owner two more notifications; the others end here.
    if (change != ElementChange::Range) return;
    // The index, and so its text, depends on the range.
    if (self) owner.notify(&ElementListener::elementValueChanged, element);
    if (self) owner.notify(&ElementListener::elementTextChanged, element);
}

// DataModelElementIndexAccessor

DataModelElementIndexAccessor::DataModelElementIndexAccessor(ElementPointer element, ElementListener* owner)
    : DataModelElementIndexAccessorBase(std::move(element), owner) {}

double DataModelElementIndexAccessor::stepSize() const {
    return isValid() ? element->getIncrement(false) : 0.0;
}

unsigned DataModelElementIndexAccessor::valueToIndex(double value) const {
    const double step = stepSize();
    // A step of 0 stands for an invalid element as well as a missing increment, and must not reach
    // the division.
    if (step == 0.0) return 0;
    const ValueRange range = element->getValueRange();
    // Clamping first keeps the difference from going below zero. In a range of 10 to 20 with step
    // 2.5, the value 5 counts as 10 and gives index 0, and 25 counts as 20 and gives 4.
    return roundToIndex((range.clamp(value) - range.start) / step);
}

double DataModelElementIndexAccessor::indexToValue(unsigned index) const {
    const double step = stepSize();
    // The inverse, without clamping: in a range of 10 to 20 with step 2.5, index 3 gives 17.5, but
    // index 6 gives 25.
    return step == 0.0 ? 0.0 : element->getValueRange().start + index * step;
}

// DataModelElementAlternativeIndexAccessor

DataModelElementAlternativeIndexAccessor::DataModelElementAlternativeIndexAccessor(uint64_t alternativeCount,
                                                                                   ElementPointer element,
                                                                                   ElementListener* owner)
    : DataModelElementIndexAccessorBase(std::move(element), owner), alternativeCount(alternativeCount) {
    // Sets the state that later notifications are compared with.
    updateValidity();
}

unsigned DataModelElementAlternativeIndexAccessor::valueToIndex(double value) const {
    // The mapping is built anew for each call, so no copy of the range has to be kept up to date.
    return AlternativesMapping(element, alternativeCount).valueToIndex(value);
}

double DataModelElementAlternativeIndexAccessor::indexToValue(unsigned index) const {
    return AlternativesMapping(element, alternativeCount).indexToValue(index);
}

bool DataModelElementAlternativeIndexAccessor::updateValidity() {
    const bool isNowValid = element && element->isValid() && element->getValueRange().span() != 0.0;
    // exchange stores the new state and returns the old one, so the comparison tells whether they
    // differ.
    return std::exchange(valid, isNowValid) != isNowValid;
}

void DataModelElementAlternativeIndexAccessor::forwardChange(ElementChange change) {
    // The result doesn't matter here, since this change is forwarded in any case.
    if (change == ElementChange::Everything) updateValidity();
    // When a range of 0 to 1 shrinks to 0 to 0, the accessor turns invalid, and the owner hears of
    // validity instead of range. An element that becomes valid with an empty range leaves the
    // accessor invalid, so the owner hears nothing.
    if (change == ElementChange::Range && updateValidity())
        change = ElementChange::Validity;
    else if (change == ElementChange::Validity && !updateValidity())
        return;
    // Comes last, so that an owner who calls isValid in response sees the new state.
    DataModelElementIndexAccessorBase::forwardChange(change);
}

}  // namespace Zel
