/*
 * Chooses a way for each posted call by the thread that posts it: made at once, or put into one of
 * three queues. The AudioSide guard marks its thread in servedQueues, which isAudioSide reads.
 * processAll makes the calls for the message thread, run by the timer for those from the audio
 * side and sooner, by the async update, for those from other threads.
 */
#include "plugin/threads/PluginThreadQueues.h"

#include <chrono>
#include <thread>
#include <utility>

#include "engine/util/AudioThreadLocal.h"

namespace Zel {

namespace {
// In ms. The audio side can't wake the message thread, which polls for its calls: slowly until there was one,
// as a project may hold many instances that never have any.
constexpr int busyInterval = 10, restingInterval = 50;

KYT9_AUDIO_THREAD_LOCAL const PluginThreadQueues* servedQueues = nullptr;  // whose audio side the thread is
}  // namespace

PluginThreadQueues::PluginThreadQueues() {
    startTimer(restingInterval);
}

PluginThreadQueues::~PluginThreadQueues() {
    stopTimer();
    cancelPendingUpdate();
}

bool PluginThreadQueues::isAudioSide() const {
    return servedQueues == this;
}

bool PluginThreadQueues::pushToAudioSide(Task task, const void* tag) {
    if (!isAudioSide()) return toAudioSide.push(std::move(task), tag);
    task();
    return true;
}

bool PluginThreadQueues::pushToMessageThread(Task task, const void* tag) {
    // Comes before the message thread's check: while that thread stands in as the audio side, its
    // calls are queued as well.
    if (isAudioSide()) return fromAudioSide.push(std::move(task), tag);
    if (juce::MessageManager::existsAndIsCurrentThread()) {
        task();
        return true;
    }
    if (!toMessageThread.push(std::move(task), tag)) return false;
    triggerAsyncUpdate();
    return true;
}

int32_t PluginThreadQueues::cancel(const void* tag) {
    int32_t count = toAudioSide.cancel(tag);
    // On the audio side, the call being made may be the very one that cancels, and waiting for it
    // would never end.
    if (!isAudioSide()) toAudioSide.waitForCall(tag);
    // processAll holds this during its calls, so no other thread is in one of them once it is
    // acquired.
    const std::lock_guard lock(messageThreadCalls);
    count += toMessageThread.cancel(tag);
    return count + fromAudioSide.cancel(tag);
}

void PluginThreadQueues::timerCallback() {
    if (processAll() && getTimerInterval() != busyInterval) startTimer(busyInterval);
}

bool PluginThreadQueues::processAll() {
    bool any;
    {
        const std::lock_guard lock(messageThreadCalls);
        any = fromAudioSide.callAll();
        fromAudioSide.freeFinished();
        toMessageThread.callAll();
        toMessageThread.freeFinished();
    }
    toAudioSide.freeFinished();
    return any;
}

void PluginThreadQueues::stop() {
    // A thread that waits for room in a full queue gives up at its next try.
    toAudioSide.stop();
    toMessageThread.stop();
}

PluginThreadQueues::AudioSide::AudioSide(PluginThreadQueues& queues)
    : queues(queues), entered(true), previous(std::exchange(servedQueues, &queues)) {
    while (!queues.audioSide.try_lock()) std::this_thread::sleep_for(std::chrono::microseconds(20));
}

PluginThreadQueues::AudioSide::AudioSide(PluginThreadQueues& queues, std::try_to_lock_t)
    : queues(queues), entered(queues.audioSide.try_lock()), previous(servedQueues) {
    if (entered) servedQueues = &queues;
}

PluginThreadQueues::AudioSide::~AudioSide() {
    if (!entered) return;
    // Back to what the thread served before, as guards of different instances may be nested.
    servedQueues = previous;
    queues.audioSide.unlock();
}

}  // namespace Zel
