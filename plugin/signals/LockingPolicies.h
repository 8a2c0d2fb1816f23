#pragma once

#include <memory>
#include <mutex>

namespace Zel::LockingPolicies {

// Who may use a signal, property or notifier, and so what guards it. A null mutex stands for none.

// The message thread alone.
struct UIThreadOnly {
    static std::shared_ptr<std::recursive_mutex> makeMutex() { return nullptr; }
    static constexpr bool notifiesOnAudioSide = false;
};

// Any thread that may block: a whole change is atomic, its listeners included.
struct RecursiveMutexLocking {
    static std::shared_ptr<std::recursive_mutex> makeMutex() {
        return std::make_shared<std::recursive_mutex>();
    }
    static constexpr bool notifiesOnAudioSide = false;
};

// For notifiers that the audio side uses too. The lock guards changes of the list alone: notifying is
// lock-free and frees nothing.
struct SpinLockLocking {
    static std::shared_ptr<std::recursive_mutex> makeMutex() { return nullptr; }
    static constexpr bool notifiesOnAudioSide = true;
};

}  // namespace Zel::LockingPolicies
