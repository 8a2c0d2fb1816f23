#pragma once

#include <atomic>

namespace Zel::H3M {

// For a few microseconds of work that two threads must not do at once, where one of them may not sleep. Works
// with std::lock_guard.
class SpinLock {
public:
    // acquire: pairs with the release in unlock
    bool try_lock() { return !taken.exchange(true, std::memory_order_acquire); }
    void lock() {
        while (!try_lock()) {
        }
    }
    void unlock() { taken.store(false, std::memory_order_release); }

private:
    std::atomic<bool> taken = false;
};

}  // namespace Zel::H3M
