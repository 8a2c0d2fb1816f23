#pragma once

#include <functional>
#include <memory>

namespace Zel {

namespace Detail {

// A one-shot timer that stays alive while its function runs.
class InternalKeepCallAliveType;

// Runs the function on the message thread after the delay, unless the result is released first.
[[nodiscard]] std::shared_ptr<InternalKeepCallAliveType> delayedCall(float seconds,
                                                                     std::function<void()> function);

}  // namespace Detail

// Thins out a burst of calls, such as encoder steps. The first one runs at once. Later ones are deferred by
// the delay; at most two wait, and a new call replaces the second. Message thread only.
class ThrottledCallScheduler {
public:
    void schedule(float delaySeconds, std::function<void()> function);

private:
    std::shared_ptr<Detail::InternalKeepCallAliveType> current, next;
};

}  // namespace Zel
