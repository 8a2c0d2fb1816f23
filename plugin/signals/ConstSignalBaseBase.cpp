#include "plugin/signals/ConstSignalBaseBase.h"

#include <utility>

namespace Zel {

void ListenerBase::disconnect() {
    state.fetch_or(Disconnected, std::memory_order_relaxed);
    unlink();
    if (signal) {
        const ConstSignalBaseBase::Lock lock(*signal);
        signal->purge();
    }
}

ConstSignalBaseBase::~ConstSignalBaseBase() {
    for (ListenerBase* listener = first; listener; listener = listener->next) {
        listener->unlink();
        listener->signal = nullptr;
    }
    if (!emission) {
        deleteAll(first);
        return;
    }
    endEmissions();
    Emission* outermost = emission;
    for (; outermost->outer; outermost = outermost->outer) outermost->signal = nullptr;
    outermost->signal = nullptr;
    outermost->orphans = first;
}

ListenerBase& ConstSignalBaseBase::append(std::unique_ptr<ListenerBase> listener) {
    const Lock lock(*this);
    listener->signal = this;
    ListenerBase** place = &first;
    while (*place) place = &(*place)->next;
    return *(*place = listener.release());
}

void ConstSignalBaseBase::disconnectFrom(const Trackable* receiver) {
    const Lock lock(*this);
    for (ListenerBase* listener = first; listener; listener = listener->next)
        if (listener->receiver == receiver) {
            listener->state.fetch_or(ListenerBase::Disconnected, std::memory_order_relaxed);
            listener->unlink();
        }
    purge();
}

bool ConstSignalBaseBase::isConnectedTo(const Trackable* receiver) const {
    const Lock lock(*this);
    for (const ListenerBase* listener = first; listener; listener = listener->next)
        if (listener->receiver == receiver && listener->isConnected()) return true;
    return false;
}

void ConstSignalBaseBase::purge() {
    if (emission) return;
    // Destroying a listener may destroy what it captured, which may re-enter here, so the list is made
    // consistent first.
    ListenerBase* dead = nullptr;
    for (ListenerBase** place = &first; ListenerBase* listener = *place;) {
        if (listener->isConnected()) {
            place = &listener->next;
            continue;
        }
        *place = listener->next;
        listener->next = dead;
        listener->signal = nullptr;
        dead = listener;
    }
    deleteAll(dead);
}

void ConstSignalBaseBase::deleteAll(ListenerBase* first) {
    while (first) delete std::exchange(first, first->next);
}

void ConstSignalBaseBase::endEmissions() {
    for (Emission* running = emission; running; running = running->outer) running->ended = true;
}

ConstSignalBaseBase::Emission::Emission(ConstSignalBaseBase& signal)
    : lock(signal), signal(&signal), outer(signal.emission) {
    signal.emission = this;
}

ConstSignalBaseBase::Emission::~Emission() {
    if (signal) {
        signal->emission = outer;
        signal->purge();
    }
    deleteAll(orphans);
}

ListenerBase* ConstSignalBaseBase::Emission::next() {
    if (ended) return nullptr;
    do current = current ? current->next : signal->first;
    while (current && !current->isActive());
    return current;
}

}  // namespace Zel
