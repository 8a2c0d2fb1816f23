/*
 * Exercises how elements notify their listeners, and how delegating elements and accessors pass
 * those notifications and writes on. A test triggers a change on a test element and compares the
 * drained log, so the order of notifications matters as well as their number. hasListeners is the
 * probe that shows whether a destroyed or retargeted party has given up its registration.
 */
#include <gtest/gtest.h>

#include "tests/support/ui/TestElement.h"
#include "ui/binding/core/DataModelElementAccessor.h"
#include "ui/binding/core/DataModelElementIndexAccessor.h"
#include "ui/binding/core/DelegatingElement.h"

namespace Zel {
namespace {

// Constructing a RecordingListener with an element already registers it, so the addListener below
// is a duplicate. It must neither double the log entry nor need a second removal.
TEST(Element, CountsEachListenerOnceUntilItIsRemovedOrDestroyed) {
    const auto element = TestElement::make();
    RecordingListener twice(element);
    element->addListener(&twice);
    auto other = std::make_unique<RecordingListener>(element);
    element->changeValue(0.5);
    EXPECT_EQ(twice.takeLog(), "value");

    element->removeListener(&twice);
    element->changeValue(0.6);
    EXPECT_EQ(twice.takeLog(), "");
    EXPECT_TRUE(element->hasListeners.get());
    other.reset();
    EXPECT_FALSE(element->hasListeners.get());
}

TEST(Element, OutlivesAListenerThatReleasesIt) {
    const auto inner = TestElement::make();
    ElementPointer outer = std::make_shared<FixedDelegatingElement>(inner);
    RecordingListener releasing(outer), later(outer);
    // Drops the test's own pointer to outer in the middle of its notification. The later listener
    // must still be told, and outer must then go away and leave inner unlistened.
    releasing.onChange = [&] { outer.reset(); };
    inner->changeValue(1.0);
    EXPECT_EQ(later.takeLog(), "value");
    EXPECT_FALSE(inner->hasListeners.get());
}

TEST(Element, DoesNotCallAListenerWhileAddingIt) {
    const auto element = TestElement::make();
    Trackable receiver;
    // Gaining its first listener makes the element change its validity while that listener is
    // still being added, and this change must not reach it.
    element->hasListeners.connect(&receiver, [&](bool listened) { element->changeValidity(listened); });
    RecordingListener listener(element);
    EXPECT_EQ(listener.takeLog(), "");
}

TEST(ElementListener, SplitsAChangeOfEverythingWithTheRangeFirst) {
    struct Listener : ElementListener {
        void elementValueChanged(ElementPointer) override { log.add("value"); }
        void elementRangeChanged(ElementPointer) override { log.add("range"); }
        EventLog log;
    } listener;
    const auto element = TestElement::make();
    const DataModelElementAccessor accessor(element, &listener);
    element->automate(0.3);
    EXPECT_EQ(listener.log.take(), "range, value");
}

TEST(DelegatingElement, FollowsOnlyItsCurrentTargetAndOnlyWhileListenedTo) {
    const auto first = TestElement::make(0.1), second = TestElement::make(0.2);
    const auto delegating = std::make_shared<DelegatingElement>(first);
    EXPECT_FALSE(first->hasListeners.get());
    RecordingListener listener(delegating);
    // Switching the target is reported as "all". After that only second gets through, with the
    // delegating element as the sender.
    delegating->delegate.set(second);
    first->changeValue(0.5);
    second->changeValue(0.6);
    EXPECT_EQ(listener.takeLog(), "all, value");
    EXPECT_EQ(listener.lastSender, delegating.get());
    EXPECT_TRUE(elementsAreEquivalent(delegating, second, sameChoices));
    EXPECT_FALSE(elementsAreEquivalent(delegating, second, sameElement));

    delegating->delegate.set(nullptr);
    EXPECT_FALSE(second->hasListeners.get());
    EXPECT_FALSE(delegating->isValid());
    EXPECT_EQ(delegating->getValue(), 0.0);
}

TEST(DelegatingElement, TakesAnOpenGestureAlongToItsNewTarget) {
    const auto first = TestElement::make(), second = TestElement::make();
    const auto delegating = std::make_shared<DelegatingElement>(first);
    delegating->setGestureActive(true);
    // Switching in mid-gesture ends the gesture on first and begins one on second, so both see a
    // balanced pair.
    delegating->delegate.set(second);
    delegating->setGestureActive(false);
    EXPECT_EQ(first->takeLog(), "begin, end");
    EXPECT_EQ(second->takeLog(), "begin, end");
}

TEST(Accessor, ReadsOnlyValidElementsAndWritesOnlyWritableOnes) {
    const auto element = TestElement::make(0.7);
    element->valid = false;
    for (const ElementPointer& held : {ElementPointer(), ElementPointer(element)}) {
        const DataModelElementAccessor accessor(held, nullptr);
        EXPECT_EQ(accessor.getValue(), 0.0);
        EXPECT_EQ(accessor.getValueRange(), ValueRange());
        EXPECT_EQ(accessor.getIncrement(false), 1.0);
        EXPECT_EQ(accessor.getText(), "");
        // Writing depends on writability, not on validity: the invalid element does receive this
        // 0.2, while the 0.9 below is dropped.
        accessor.setValue(0.2);
    }
    element->valid = true;
    element->writable = false;
    DataModelElementAccessor(element, nullptr).setValue(0.9);
    EXPECT_EQ(element->writes, std::vector{0.2});
}

TEST(IndexAccessor, CountsFineSteps) {
    const auto element = TestElement::make(0.0, {0.0, 10.0});
    element->fineIncrement = 0.5;
    const DataModelElementIndexAccessor accessor(element, nullptr);
    // An index is the rounded number of fine steps from the start of the range: 3.26 / 0.5 = 6.52
    // gives 7. Values outside are clamped to 0 and 10 / 0.5 = 20, and NaN gives 0.
    for (const auto& [value, index] : {std::pair{3.26, 7u}, {-3.0, 0u}, {12.0, 20u}, {NAN, 0u}})
        EXPECT_EQ(accessor.valueToIndex(value), index) << value;
    EXPECT_EQ(accessor.indexToValue(4), 2.0);

    element->range = {10.0, 0.0};
    EXPECT_EQ(accessor.getMaxIndex(), 0u);  // steps that lead away from the end never reach it
    element->fineIncrement = -0.5;
    EXPECT_EQ(accessor.getMaxIndex(), 20u);
    EXPECT_EQ(accessor.valueToIndex(9.0), 2u);
}

TEST(IndexAccessor, SpreadsAlternativesOverARangeThatIsNotEmpty) {
    const auto element = TestElement::make(0.74, {5.0, 5.0});
    RecordingListener owner;
    // Over 0 to 1 the three alternatives sit at 0, 0.5 and 1, so 0.74 * 2 = 1.48 rounds to 1 and
    // 0.76 * 2 = 1.52 to 2.
    const DataModelElementAlternativeIndexAccessor accessor(3, element, &owner);
    EXPECT_FALSE(accessor.isValid());
    element->changeRange({0.0, 2.0});
    EXPECT_EQ(owner.takeLog(), "validity");
    element->changeRange({0.0, 1.0});
    EXPECT_EQ(owner.takeLog(), "range, value, text");
    EXPECT_EQ(accessor.getIndex(), 1u);
    EXPECT_EQ(accessor.valueToIndex(0.76), 2u);
    EXPECT_EQ(accessor.indexToValue(1), 0.5);
}

TEST(IndexAccessor, MayBeDestroyedByItsOwnerDuringANotification) {
    const auto element = TestElement::make();
    RecordingListener owner;
    auto accessor = std::make_unique<DataModelElementIndexAccessor>(element, &owner);
    // The owner deletes the accessor inside the first callback, after which nothing more may be
    // sent to it.
    owner.onChange = [&] { accessor.reset(); };
    element->changeRange({0.0, 2.0});
    EXPECT_EQ(owner.takeLog(), "range");
    EXPECT_FALSE(element->hasListeners.get());
}

}  // namespace
}  // namespace Zel
