/*
 * Puts a mutex around a ring made for one pusher, so that several threads can push, cancel and
 * free. callAll takes no mutex, so calls go on being made while another thread holds it.
 */
#include "plugin/threads/LockingQueue.h"

#include <chrono>
#include <thread>

namespace Zel {

bool LockingQueue::push(Task&& task, const void* tag) {
    // The lock ends before each pause, so that stop and cancel get their turn while the queue is
    // full.
    for (;; std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
        const std::lock_guard lock(mutex);
        if (stopped) return false;
        queue.freeFinished();
        // NOLINTNEXTLINE(bugprone-use-after-move): a push that fails leaves the task with its caller.
        if (queue.push(std::move(task), tag)) return true;
    }
}

void LockingQueue::stop() {
    const std::lock_guard lock(mutex);
    stopped = true;
}

int32_t LockingQueue::cancel(const void* tag) {
    const std::lock_guard lock(mutex);
    return queue.cancel(tag);
}

void LockingQueue::waitForCall(const void* tag) const {
    const std::lock_guard lock(mutex);
    while (queue.isCalling(tag)) std::this_thread::yield();
}

void LockingQueue::freeFinished() {
    const std::lock_guard lock(mutex);
    queue.freeFinished();
}

}  // namespace Zel
