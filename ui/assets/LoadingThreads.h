#pragma once

#include <array>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

namespace Zel {

// Runs jobs on up to eight threads, which exist only while there is work. None outlives this object: a host
// may unload the plug-in right after destroying it. One thread at a time may use it.
class LoadingThreads {
public:
    ~LoadingThreads();  // drops the jobs that haven't started and waits for the others

    // The job may never run, for example when no thread can be started. What it throws is ignored.
    void add(std::function<void()> job);

private:
    struct Worker {
        std::thread thread;
        bool isRunning = false;  // guarded by the mutex
    };

    void work(Worker& worker);

    std::mutex mutex;
    std::deque<std::function<void()>> waiting;
    std::array<Worker, 8> workers;
};

}  // namespace Zel
