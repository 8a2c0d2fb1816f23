#include "ui/assets/LoadingThreads.h"

#include <algorithm>
#include <system_error>

namespace Zel {

LoadingThreads::~LoadingThreads() {
    {
        const std::lock_guard lock(mutex);
        waiting.clear();
    }
    for (Worker& worker : workers)
        if (worker.thread.joinable()) worker.thread.join();
}

void LoadingThreads::add(std::function<void()> job) {
    const std::lock_guard lock(mutex);
    waiting.push_back(std::move(job));
    const auto idle = std::ranges::find(workers, false, &Worker::isRunning);
    if (idle == workers.end()) return;
    // An idle worker's thread has released the mutex for the last time, so this doesn't wait for long.
    if (idle->thread.joinable()) idle->thread.join();
    try {
        idle->thread = std::thread(&LoadingThreads::work, this, std::ref(*idle));
        idle->isRunning = true;
    } catch (const std::system_error&) {
        // The job waits for the next thread that starts.
    }
}

void LoadingThreads::work(Worker& worker) {
    std::unique_lock lock(mutex);
    while (!waiting.empty()) {
        const std::function<void()> job = std::move(waiting.front());
        waiting.pop_front();
        lock.unlock();
        try {
            job();
        } catch (...) {
            // Whoever needs the result runs the loader again and gets the exception there.
        }
        lock.lock();
    }
    worker.isRunning = false;
}

}  // namespace Zel
