#pragma once

#include <atomic>

#include "engine/util/SpinLock.h"
#include "plugin/signals/Trackable.h"

namespace Zel::Detail {

class NotifierList;

// One listener of a notifier.
class NotifierListener final : public Tracker {
public:
    NotifierListener(NotifierList& list, Trackable* receiver, void* target) : target(target), list(list) {
        track(receiver);
    }

    void* const target;

private:
    friend class NotifierList;
    void trackedObjectDestroyed(Trackable*) override;

    NotifierList& list;
    std::atomic<bool> isLive = true;
    std::atomic<int> calls = 0;  // in progress, on any thread
    std::atomic<NotifierListener*> next = nullptr;
    NotifierListener* nextRetired = nullptr;
};

// The listeners of a notifier. Iterating is lock-free: it never waits for a thread that changes the list.
class NotifierList {
public:
    NotifierList() = default;
    ~NotifierList();
    NotifierList(const NotifierList&) = delete;
    NotifierList& operator=(const NotifierList&) = delete;

    void add(Trackable* receiver, void* target, bool atEnd);
    // Returns when no other thread calls the listener any more.
    void remove(const void* target);
    bool isEmpty() const { return first.load(std::memory_order_relaxed) == nullptr; }
    void purge();  // deletes what was removed, unless a walk is in progress

    class Walk {
    public:
        explicit Walk(NotifierList& list) : list(list) { ++list.walks; }
        ~Walk() {
            leave();
            --list.walks;
        }
        Walk(const Walk&) = delete;
        Walk& operator=(const Walk&) = delete;

        void* next();  // the next listener, which can't be removed before the walk goes on; null at the end

    private:
        friend class NotifierList;
        void leave();

        NotifierList& list;
        NotifierListener* current = nullptr;
        Walk* outer = nullptr;  // while at a listener: the walk on this thread that led here
    };

private:
    friend class NotifierListener;
    void disconnect(NotifierListener& listener);
    NotifierListener* find(const void* target) const;

    // All sequentially consistent: a thread that takes a listener out of the list and then sees no walk knows
    // that none can reach it any more.
    std::atomic<NotifierListener*> first = nullptr;
    std::atomic<int> walks = 0;
    H3M::SpinLock changing;
    NotifierListener* retired = nullptr;  // out of the list, but maybe not out of a walk
};

}  // namespace Zel::Detail
