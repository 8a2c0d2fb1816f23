#pragma once

#include <atomic>
#include <cstdint>

#include "plugin/signals/Trackable.h"

namespace Zel {

class ConstSignalBaseBase;

// One connection between a signal and a receiver. The signal owns it; it ends when either of them is
// destroyed. connect returns it for callers that want to block or disconnect it: SignalConnection keeps it
// safely.
class ListenerBase : public Tracker, public Trackable {
public:
    explicit ListenerBase(Trackable* receiver) : receiver(receiver) { track(receiver); }

    void disconnect();  // deletes it, at once or after the emission in progress
    void block() { state.fetch_or(Blocked, std::memory_order_relaxed); }
    void unblock() { state.fetch_and(uint8_t(~Blocked), std::memory_order_relaxed); }

private:
    friend class ConstSignalBaseBase;
    enum : uint8_t { Blocked = 1, Disconnected = 2 };

    void trackedObjectDestroyed(Trackable*) override { disconnect(); }
    bool isActive() const { return state.load(std::memory_order_relaxed) == 0; }
    bool isConnected() const { return !(state.load(std::memory_order_relaxed) & Disconnected); }

    std::atomic<uint8_t> state = 0;
    Trackable* const receiver;
    ConstSignalBaseBase* signal = nullptr;  // null once it is destroyed
    ListenerBase* next = nullptr;           // in the order of connecting
};

// Owns one connection: disconnects it in the destructor. Empty once the signal or the receiver is gone.
class SignalConnection {
public:
    SignalConnection() = default;
    SignalConnection(ListenerBase& listener) : listener(&listener) {}
    SignalConnection(SignalConnection&& other) noexcept : listener(other.listener) {
        other.listener = nullptr;
    }
    SignalConnection& operator=(SignalConnection&& other) noexcept {
        if (this == &other) return *this;
        disconnect();
        listener = other.listener;
        other.listener = nullptr;
        return *this;
    }
    ~SignalConnection() { disconnect(); }

    void disconnect() {
        if (ListenerBase* connected = listener) {
            listener = nullptr;
            connected->disconnect();
        }
    }
    void block() {
        if (listener) listener->block();
    }
    void unblock() {
        if (listener) listener->unblock();
    }

private:
    TrackingPointer<ListenerBase> listener;
};

}  // namespace Zel
