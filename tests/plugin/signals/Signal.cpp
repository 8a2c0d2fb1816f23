/*
 * Checks the connections between a Signal and its receivers, which may be members, lambdas, other
 * signals or properties. An emission calls them in the order of connecting; it may be nested, and
 * handlers may change the connections while it runs. Either end may die first, even in the middle
 * of an emission. Receivers log into a vector, where -1 stands for a call of count(), which takes
 * no value.
 */
#include "plugin/signals/Signal.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "plugin/signals/Property.h"

using namespace Zel;

namespace {

struct Listener : TypedSignalListener<> {
    void receive(int value) { received.push_back(value); }
    void count() { received.push_back(-1); }
    void receiveWith(int value, int added) { received.push_back(value + added); }
    std::vector<int> received;
};
using Received = std::vector<int>;

}  // namespace

TEST(Signal, CallsMembersInTheOrderOfConnecting) {
    Signal<int> signal;
    Listener listener;
    signal.connect(&listener, &Listener::receive);
    signal.connect(&listener, &Listener::count);
    // A value given while connecting follows the emitted one: receiveWith(3, 100) logs 103.
    signal.connect(&listener, &Listener::receiveWith, 100);
    signal.connect(&listener, [&listener](int value) { listener.received.push_back(10 * value); });
    signal.emit(3);
    EXPECT_EQ(listener.received, (Received{3, -1, 103, 30}));
}

TEST(Signal, PassesValuesOnToSignalsAndProperties) {
    Signal<int> signal;
    Signal<> plain;
    Listener listener;
    plain.connect(&listener, &Listener::count);
    {
        Signal<int> second;
        Property<int> property;
        second.connect(&listener, &Listener::receive);
        signal.connect(second);
        signal.connect(property);
        signal.emit(5);
        EXPECT_EQ(property.get(), 5);
    }
    // second and property are gone by now, so the 6 reaches nobody and leaves no entry.
    signal.emit(6);
    plain.emit();
    EXPECT_EQ(listener.received, (Received{5, -1}));
}

TEST(Signal, EitherSideMayDieFirst) {
    auto listener = std::make_unique<Listener>();
    SignalConnection connection;
    {
        Signal<int> signal;
        signal.connect(listener.get(), &Listener::receive);
        connection = signal.connect(listener.get(), &Listener::count);
        EXPECT_TRUE(signal.isConnected(listener.get()));
        listener.reset();
        signal.emit(1);
        listener = std::make_unique<Listener>();
        connection = signal.connect(listener.get(), &Listener::count);
    }
    // The signal has died before its handle, so both calls have to cope with having nothing to act
    // on.
    connection.block();
    connection.disconnect();
}

TEST(Signal, AConnectionIsBlockedAndDisconnectedByItsHandle) {
    Signal<int> signal;
    Listener listener;
    {
        // A SignalConnection that is kept disconnects when it dies, so the 3 after this scope is
        // not received. Where the result of connect() is dropped, as in other tests, the
        // connection stays.
        std::vector<SignalConnection> connections;
        connections.push_back(signal.connect(&listener, &Listener::receive));
        connections.push_back(signal.connect(&listener, &Listener::count));
        connections[0].block();
        signal.emit(1);
        connections[0].unblock();
        signal.emit(2);
    }
    signal.emit(3);
    EXPECT_EQ(listener.received, (Received{-1, 2, -1}));
}

TEST(Signal, ListenersConnectAndDisconnectWhileItEmits) {
    Signal<int> signal;
    Listener listener, late;
    SignalConnection own = signal.connect(&listener, [&](int value) {
        listener.received.push_back(value);
        // The nested emission brings late its 12 before the outer one brings it the 2.
        if (value == 2) signal.emit(value + 10);
        if (value != 3) return;
        own.disconnect();
        signal.disconnect(&late);
        // Connected during the emission of 3, count is still called in it and once more for 4,
        // hence -1 twice. late was disconnected before its turn and does not get the 3.
        signal.connect(&listener, &Listener::count);
    });
    signal.connect(&late, &Listener::receive);
    for (const int value : {1, 2, 3, 4}) signal.emit(value);
    EXPECT_EQ(listener.received, (Received{1, 2, 12, 3, -1, -1}));
    EXPECT_EQ(late.received, (Received{1, 12, 2}));
}

TEST(Signal, AListenerMayDestroyItOrItself) {
    auto signal = std::make_unique<Signal<std::string>>();
    auto first = std::make_unique<Listener>();
    Listener second;
    const std::string text = "long enough to be kept on the heap";
    // text is captured by value, so the check after both resets needs the handler's own captures
    // to be alive, although its listener and its signal are gone.
    signal->connect(first.get(), [&, text](const std::string& value) {
        if (value.empty()) return;
        signal->emit("");
        first.reset();
        signal.reset();
        EXPECT_EQ(text, value);
    });
    signal->connect(&second, &Listener::count);
    signal->connect(&second, [&](const std::string& value) {
        if (value.empty()) signal->disconnect(first.get());
    });
    signal->emit(text);
    EXPECT_EQ(second.received, Received{-1});
}

TEST(Signal, ItsOwnerEmitsAConstSignal) {
    struct Owner {
        ConstSignal<int, Owner> chosen;
        void choose(int value) { chosen.emit(value); }
    } owner;
    Listener listener;
    owner.chosen.connect(&listener, &Listener::receive);
    owner.choose(4);
    EXPECT_EQ(listener.received, Received{4});
}

// A class may inherit listeners from several sides.
TEST(Signal, TellsTheListenersOfAClassAndItsBasesApart) {
    struct Base : TypedSignalListener<Base> {};
    struct Left : TypedSignalListener<> {};
    struct Both final : Base, Left, TypedSignalListener<Both> {
        void receive(int value) { received = value; }
        int received = 0;
    } both;
    Signal<int> signal;
    signal.connect(&both, &Both::receive);
    // The casts pick other listener bases of the same object. Disconnecting those must leave the
    // connection of Both itself.
    signal.disconnect(static_cast<Left*>(&both));
    signal.disconnect(static_cast<Base*>(&both));
    signal.emit(7);
    EXPECT_EQ(both.received, 7);
}
