#pragma once

#include <mutex>

#include "plugin/threads/NonLockingQueue.h"

namespace Zel {

// Calls from any number of threads to one. Those who push may wait, and are no audio side.
class LockingQueue final : public Enqueuer {
public:
    // Waits for room when the queue is full. False only once it is stopped.
    bool push(Task&& task, const void* tag) override;
    void stop();

    bool callAll() { return queue.callAll(); }  // without waiting; one thread at a time
    int32_t cancel(const void* tag);
    void waitForCall(const void* tag) const;  // that runs on another thread
    void freeFinished();

private:
    mutable std::recursive_mutex mutex;  // calls may come back here as they die
    bool stopped = false;
    NonLockingQueue queue;
};

}  // namespace Zel
