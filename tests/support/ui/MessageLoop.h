#pragma once

#include <functional>

// Runs JUCE's messages and timers on this thread until the condition holds. Returns false if it doesn't in
// time.
bool runMessagesUntil(const std::function<bool()>& condition, int timeoutMs = 20000);
