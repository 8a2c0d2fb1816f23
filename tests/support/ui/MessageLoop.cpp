/*
 * Alternates between testing the condition and dispatching messages for 2 ms, so a condition that
 * already holds returns true without dispatching anything.
 */
#include "tests/support/ui/MessageLoop.h"

#include <juce_events/juce_events.h>

bool runMessagesUntil(const std::function<bool()>& condition, int timeoutMs) {
    const uint32_t start = juce::Time::getMillisecondCounter();
    while (!condition()) {
        if (juce::Time::getMillisecondCounter() - start > uint32_t(timeoutMs)) return false;
        juce::MessageManager::getInstance()->runDispatchLoopUntil(2);
    }
    return true;
}
