/*
 * Checks when a Property tells its listeners of a change, and which value they get. A value that
 * is set passes the property's rule and is compared with the present one, and only a difference is
 * sent on. Handlers may set the property or disconnect from within such a call. A listener keeps
 * what it receives in one list, so the checks cover order as well as values.
 */
#include "plugin/signals/Property.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <memory>
#include <optional>
#include <thread>
#include <vector>

using namespace Zel;

namespace {

struct Listener : TypedSignalListener<> {
    void receive(int value) { received.push_back(value); }
    void receiveBoth(int previous, int value) { received.insert(received.end(), {previous, value}); }
    std::vector<int> received;
};
using Received = std::vector<int>;

}  // namespace

TEST(Property, NotifiesOfChangesOnly) {
    Property<int> property(1);
    Listener listener;
    property.connectAndCall(&listener, &Listener::receive);
    property.connectOldNew(&listener, &Listener::receiveBoth);
    property.set(1);
    property.set(2);
    EXPECT_EQ(listener.received, (Received{1, 2, 1, 2}));
}

TEST(Property, ComparesNumbersBitByBit) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    struct Point {
        float x, y;
    };
    // With == the zeros would be equal and NaN would differ from itself, so setting NaN twice
    // would report two changes.
    EXPECT_FALSE(isSameValue(0.0f, -0.0f));
    EXPECT_TRUE(isSameValue(nan, nan));
    EXPECT_TRUE(isSameValue(std::optional(nan), std::optional(nan)));
    EXPECT_FALSE(isSameValue(std::optional(1), std::optional<int>()));
    EXPECT_TRUE(isSameValue(std::optional<int>(), std::optional<int>()));
    EXPECT_FALSE(isSameValue(Point{1, 0.0}, Point{1, -0.0f}));
}

TEST(Property, ConstrainsItsValuesByARule) {
    // The rule is not applied to the initial 50. The four values set below become 10, 10, 10 and
    // 0, of which two are changes.
    Property<int> property(50, [](const int& value) { return std::clamp(value, 0, 10); });
    Listener listener;
    property.connect(&listener, &Listener::receive);
    EXPECT_EQ(property.get(), 50);
    for (const int value : {12, 10, 99, -3}) property.set(value);
    EXPECT_EQ(listener.received, (Received{10, 0}));
}

TEST(Property, EveryListenerEndsOnTheNewestValue) {
    Property<int> property;
    Listener listener;
    // Setting 5 within the call for 9 tells receive of the 5 first. The outer call must then not
    // go on with the outdated 9.
    property.connect(&listener, [&](int value) { property.set(std::min(value, 5)); });
    property.connect(&listener, &Listener::receive);
    property.set(9);
    EXPECT_EQ(listener.received, Received{5});
    EXPECT_EQ(property.get(), 5);
}

TEST(Property, TwoStayEqualWhenBoundBothWays) {
    Property<int> a(1);
    Property<int> b(2, [](const int& value) { return value & ~1; });  // even numbers only
    bindBothWays(a, b);
    // b turns 7 into 6 and hands that back to a. The exchange ends there, as 6 passes the rule
    // unchanged.
    a.set(7);
    EXPECT_EQ(a.get(), 6);
    EXPECT_EQ(b.get(), 6);
    b.set(4);
    EXPECT_EQ(a.get(), 4);
}

TEST(Property, AHandlerThatIsCalledAtOnceMayDisconnectItself) {
    Property<int> property(3);
    Listener listener;
    property.connectAndCall(&listener, [&property, &listener, kept = std::make_shared<int>(8)](int value) {
        // The handler goes on after this, so its captures have to outlive the disconnection: 3 + 8
        // = 11.
        property.disconnect(&listener);
        listener.received.push_back(value + *kept);
    });
    property.set(4);
    EXPECT_EQ(listener.received, Received{11});
}

TEST(Property, PointersForgetObjectsThatDie) {
    TrackingProperty<Listener> property;
    TrackingPointer<Listener> pointer;
    Listener listener;
    property.connect(&listener, [&](Listener* object) { listener.received.push_back(object != nullptr); });
    {
        Listener object;
        const Listener copy = object;
        // The listener hears of the object twice: 1 when it is set here, and 0 when it dies at the
        // end of the scope.
        property.set(&object);
        pointer = &object;
        const TrackingPointer<Listener> other = pointer;
        EXPECT_EQ(other.get(), &object);
    }
    EXPECT_EQ(property.get(), nullptr);
    EXPECT_EQ(pointer.get(), nullptr);
    EXPECT_EQ(listener.received, (Received{1, 0}));
}

TEST(PropertyThreads, AChangeIsAtomicForAllThreads) {
    Property<int, LockingPolicies::RecursiveMutexLocking> property;
    Listener listener;
    property.connect(&listener, &Listener::receive);
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back([&property, thread] {
            // 4 * i + thread gives 2000 distinct values, so each set is a change. The listener's
            // vector has no lock of its own and relies on being called under the property's.
            for (int i = 1; i <= 500; ++i) property.set(4 * i + thread);
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(listener.received.size(), 2000u);
    EXPECT_EQ(listener.received.back(), property.get());
}
