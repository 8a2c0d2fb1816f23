#pragma once

#include <atomic>
#include <cstdint>
#include <utility>

#include "plugin/threads/PluginThreadQueues.h"

namespace Zel {

// The base of objects that post calls to other threads. A derived class begins its own destructor with
// cancelCalls: then no call runs on a destroyed or partly destroyed object.
class ThreadEnqueuer {
public:
    explicit ThreadEnqueuer(PluginThreadQueues* queues = nullptr) : queues(queues) {}
    ThreadEnqueuer(const ThreadEnqueuer&) = delete;
    ThreadEnqueuer& operator=(const ThreadEnqueuer&) = delete;

protected:
    ~ThreadEnqueuer() { cancelCalls(); }

    // False when the call won't be made.
    template <class Call>
    bool callOnAudioSide(Call call) {
        return post(&PluginThreadQueues::pushToAudioSide, std::move(call));
    }
    template <class Call>
    bool callOnMessageThread(Call call) {
        return post(&PluginThreadQueues::pushToMessageThread, std::move(call));
    }
    // Also waits for a call that another thread is making.
    void cancelCalls() {
        if (!queues) return;
        do pendingCalls -= queues->cancel(this);
        while (pendingCalls != 0);
    }

    PluginThreadQueues* const queues;

private:
    template <class Call>
    bool post(bool (PluginThreadQueues::*push)(Task, const void*), Call call) {
        if (!queues) return false;
        ++pendingCalls;
        // The call may destroy this object: it is counted down first.
        const bool accepted = (queues->*push)(
            [this, call = std::move(call)]() mutable {
                --pendingCalls;
                call();
            },
            this);
        if (!accepted) --pendingCalls;
        return accepted;
    }

    std::atomic<int32_t> pendingCalls = 0;  // neither made nor cancelled
};

// What an object posts, by its class.
template <class Base>
class LifetimeAwareAudioThreadEnqueuer : public virtual Base {};
template <class Base>
class LifetimeAwareUIThreadEnqueuer : public virtual Base {};

}  // namespace Zel
