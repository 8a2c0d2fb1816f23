#pragma once

#include <mutex>

#include "plugin/threads/NonLockingQueue.h"

namespace Zel {

// Calls from any number of threads to one. Pushing may block, so the audio side must not push.
class LockingQueue final : public Enqueuer {
public:
    explicit LockingQueue(uint32_t capacity = NonLockingQueue::defaultCapacity) : queue(capacity) {}

    // Waits for room when the queue is full. False only once it is stopped.
    bool push(Task&& task, const void* tag) override;
    void stop();

    bool callAll() { return queue.callAll(); }  // never blocks; one thread at a time
    int32_t cancel(const void* tag);
    void waitForCall(const void* tag) const;  // that runs on another thread
    void freeFinished();

private:
    mutable std::recursive_mutex mutex;  // a call's destructor may re-enter here
    bool stopped = false;
    NonLockingQueue queue;
};

}  // namespace Zel
