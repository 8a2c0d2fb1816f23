#pragma once

#include <atomic>
#include <functional>

#include "plugin/facade/PluginWrapper.h"

namespace Zel {

// Carries the user's edits of one parameter to a facade, which has to outlive it. A write goes through the
// audio side's queue and is then made on the message thread, where the host is notified.
class HostParameterWriter final : public Trackable, private ThreadEnqueuer {
public:
    // `lastWriteDone` is called when a write has been made and no other is under way.
    HostParameterWriter(PluginThreadQueues* queues, PluginWrapper& wrapper, int index,
                        std::function<void()> lastWriteDone);
    // Makes the last write at once if it is still under way, and ends an open gesture.
    ~HostParameterWriter();

    // Message thread.
    void write(float value);
    void setGestureActive(bool active);
    bool isWriting() const { return writesUnderWay > lostWrites.load(std::memory_order_relaxed); }
    bool isInGesture() const { return gestureActive; }

private:
    void passOn(float value);  // audio side
    void apply(float value);   // message thread

    PluginWrapper& wrapper;
    const int index;
    const std::function<void()> lastWriteDone;

    bool gestureActive = false;
    float lastValue = 0.0f;
    int writesUnderWay = 0;           // lost ones included
    std::atomic<int> lostWrites = 0;  // the audio side counts those that its full queue has refused
};

}  // namespace Zel
