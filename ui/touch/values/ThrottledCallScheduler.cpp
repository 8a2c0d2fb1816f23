/*
 * Limits how often calls run by means of two one-shot timers. A call that finds neither running
 * executes directly and starts an empty timer; later calls shift through next and current.
 */
#include "ui/touch/values/ThrottledCallScheduler.h"

#include <juce_events/juce_events.h>

#include <utility>

namespace Zel {

class Detail::InternalKeepCallAliveType final
    : public juce::Timer,
      public std::enable_shared_from_this<InternalKeepCallAliveType> {
public:
    explicit InternalKeepCallAliveType(std::function<void()> function) : function(std::move(function)) {}

private:
    void timerCallback() override {
        // The function may schedule again and so release this timer; the extra reference keeps it
        // valid until the callback returns.
        const auto keptAlive = shared_from_this();
        stopTimer();
        std::exchange(function, nullptr)();
    }

    std::function<void()> function;
};

std::shared_ptr<Detail::InternalKeepCallAliveType> Detail::delayedCall(float seconds,
                                                                       std::function<void()> function) {
    auto call = std::make_shared<InternalKeepCallAliveType>(std::move(function));
    call->startTimer(int(seconds * 1000.0f));
    return call;
}

void ThrottledCallScheduler::schedule(float delaySeconds, std::function<void()> function) {
    const auto isPending = [](const auto& call) { return call && call->isTimerRunning(); };
    if (!isPending(current) && !isPending(next)) {
        // Set before the call, so that a nested schedule is deferred.
        next = Detail::delayedCall(delaySeconds, [] {});  // marks the quiet period
        return function();
    }
    // If current still waits, it stays, and only next is replaced.
    if (!isPending(current)) current = next;
    next = Detail::delayedCall(delaySeconds, std::move(function));
}

}  // namespace Zel
