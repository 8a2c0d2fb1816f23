/*
 * Passes calls through a ring of slots. push fills a slot, callAll makes its call and freeFinished
 * destroys it, each advancing its own position. When callAll and cancel want the same call,
 * whichever first changes the slot's state from Queued gets it.
 */
#include "plugin/threads/NonLockingQueue.h"

namespace Zel {

bool NonLockingQueue::push(Task&& task, const void* tag) {
    const uint32_t place = pushed.load(std::memory_order_relaxed);
    Slot& slot = at(place);
    // With a capacity of 256, call 256 needs slot 0 again, which is free only once freeFinished
    // has passed call 0.
    if (slot.state.load(std::memory_order_acquire) != State::Free) return false;  // pairs with freeFinished
    slot.task = std::move(task);
    slot.tag = tag;
    slot.state.store(State::Queued, std::memory_order_relaxed);
    pushed.store(place + 1, std::memory_order_release);  // pairs with all that read it
    return true;
}

bool NonLockingQueue::callAll() {
    const uint32_t end = pushed.load(std::memory_order_acquire);
    bool any = false;
    // A call that re-enters here may take the position past the end: with end 5 and called 7 the
    // signed difference is -2, and the loop stops.
    while (int32_t(end - called) > 0) {
        Slot& slot = at(called++);
        State queued = State::Queued;
        if (slot.state.compare_exchange_strong(queued, State::Calling, std::memory_order_acquire)) {
            slot.task();
            any = true;
        }
        // A cancelled call ends up here too, uncalled; otherwise freeFinished would stop at its
        // slot for good.
        slot.state.store(State::Finished, std::memory_order_release);  // pairs with freeFinished, isCalling
    }
    return any;
}

int32_t NonLockingQueue::cancel(const void* tag) {
    const uint32_t end = pushed.load(std::memory_order_acquire);
    int32_t count = 0;
    for (uint32_t place = freed; int32_t(end - place) > 0; ++place) {
        Slot& slot = at(place);
        State queued = State::Queued;
        if (slot.tag != tag || !slot.state.compare_exchange_strong(queued, State::Cancelled)) continue;
        ++count;
    }
    return count;
}

bool NonLockingQueue::isCalling(const void* tag) const {
    const uint32_t end = pushed.load(std::memory_order_acquire);
    for (uint32_t place = freed; int32_t(end - place) > 0; ++place)
        if (at(place).tag == tag && at(place).state.load(std::memory_order_acquire) == State::Calling)
            return true;
    return false;
}

void NonLockingQueue::freeFinished() {
    while (freed != pushed.load(std::memory_order_acquire)) {
        Slot& slot = at(freed);
        if (slot.state.load(std::memory_order_acquire) != State::Finished) return;
        // Moves on first, so that a re-entrant run starts at the next slot.
        ++freed;
        // Destroying what the call captured may re-enter here.
        const Task finished = std::move(slot.task);
        slot.state.store(State::Free, std::memory_order_release);  // pairs with push
    }
}

}  // namespace Zel
