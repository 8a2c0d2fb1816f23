#pragma once

#include <memory>
#include <mutex>

#include "plugin/signals/ListenerBase.h"

namespace Zel {

// The connections of a signal or property, whatever value it carries.
class ConstSignalBaseBase : public Trackable {
public:
    // Disconnects a receiver. It isn't called again, not even by an emission in progress.
    template <class Receiver>
    void disconnect(Receiver* receiver) {
        disconnectFrom(trackableOf(receiver));
    }
    template <class Receiver>
    bool isConnected(Receiver* receiver) const {
        return isConnectedTo(trackableOf(receiver));
    }

protected:
    explicit ConstSignalBaseBase(std::shared_ptr<std::recursive_mutex> mutex) : mutex(std::move(mutex)) {}
    ~ConstSignalBaseBase();
    ConstSignalBaseBase(const ConstSignalBaseBase&) = delete;
    ConstSignalBaseBase& operator=(const ConstSignalBaseBase&) = delete;

    // Holds the mutex, if there is one, and keeps it alive.
    class Lock {
    public:
        explicit Lock(const ConstSignalBaseBase& signal) : mutex(signal.mutex) {
            if (mutex) mutex->lock();
        }
        ~Lock() {
            if (mutex) mutex->unlock();
        }
        Lock(const Lock&) = delete;
        Lock& operator=(const Lock&) = delete;

    private:
        const std::shared_ptr<std::recursive_mutex> mutex;
    };

    // One iteration over the listeners. They may connect, disconnect, emit again and even destroy the signal.
    class Emission {
    public:
        explicit Emission(ConstSignalBaseBase& signal);
        ~Emission();
        Emission(const Emission&) = delete;
        Emission& operator=(const Emission&) = delete;

        ListenerBase* next();  // null at the end

    private:
        friend class ConstSignalBaseBase;
        const Lock lock;
        ConstSignalBaseBase* signal;  // null once it is destroyed
        Emission* const outer;
        ListenerBase* current = nullptr;
        ListenerBase* orphans = nullptr;  // of a destroyed signal, to be deleted at the end
        bool ended = false;
    };

    ListenerBase& append(std::unique_ptr<ListenerBase> listener);
    void endEmissions();  // emissions in progress call no more listeners

private:
    friend class ListenerBase;

    void disconnectFrom(const Trackable* receiver);
    bool isConnectedTo(const Trackable* receiver) const;
    void purge();  // deletes what is disconnected, unless an emission is in progress
    static void deleteAll(ListenerBase* first);

    const std::shared_ptr<std::recursive_mutex> mutex;
    ListenerBase* first = nullptr;
    Emission* emission = nullptr;  // the innermost in progress
};

}  // namespace Zel
