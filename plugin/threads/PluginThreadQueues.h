#pragma once

#include <juce_events/juce_events.h>

#include <mutex>

#include "engine/util/SpinLock.h"
#include "plugin/threads/LockingQueue.h"

namespace Zel {

// Carries calls between the threads of one plug-in instance. Each call has its owner's tag, so that an owner
// that is being destroyed can cancel what it has posted: ThreadEnqueuer does.
//
// The audio side is the host's audio thread during a block, or whoever stands in for it while no blocks come.
class PluginThreadQueues final : private juce::Timer, private juce::AsyncUpdater {
public:
    PluginThreadQueues();
    ~PluginThreadQueues() override;

    // To the audio side. Waits while its queue is full, and makes the call at once on the audio side itself.
    // False once the queues are stopped.
    bool pushToAudioSide(Task task, const void* tag);
    // To the message thread, which makes the call at once when it is the caller. The audio side never waits:
    // false when its ring is full. False for others once the queues are stopped.
    bool pushToMessageThread(Task task, const void* tag);

    // Cancels what an owner has posted, and waits for a call of it that another thread is making. Returns how
    // many calls will never be made. Not for the audio side.
    int32_t cancel(const void* tag);
    // Makes all calls here that wait for the message thread. Returns whether the audio side had any.
    bool processAll();
    void stop();

    // Makes the calling thread the audio side while it lives.
    class AudioSide {
    public:
        // Waits for the few microseconds in which another thread may stand in: not for an audio thread.
        explicit AudioSide(PluginThreadQueues& queues);
        // Gives up when there is an audio side already: see entered.
        AudioSide(PluginThreadQueues& queues, std::try_to_lock_t);
        ~AudioSide();
        AudioSide(const AudioSide&) = delete;
        AudioSide& operator=(const AudioSide&) = delete;

        explicit operator bool() const { return entered; }

    private:
        PluginThreadQueues& queues;
        const bool entered;
        const PluginThreadQueues* previous;  // that this thread was the audio side of
    };

    bool isAudioSide() const;  // whether the calling thread is

    // Makes the calls that wait for the audio side, and returns whether there were any. Audio side.
    bool serviceAudioSide() { return toAudioSide.callAll(); }

private:
    void timerCallback() override;
    void handleAsyncUpdate() override { processAll(); }

    H3M::SpinLock audioSide;
    LockingQueue toAudioSide;
    NonLockingQueue fromAudioSide;
    LockingQueue toMessageThread{256};        // from threads that are neither, which post little
    std::recursive_mutex messageThreadCalls;  // held by whoever makes them; a call may ask for the next ones
};

using PerThreadQueues = PluginThreadQueues;  // to editors

}  // namespace Zel
