#pragma once

#include <atomic>
#include <cstdint>

namespace Zel::H3M {

// Hands the newest copy of a small plain value from one thread to another. It is a lock-free triple buffer,
// and values that the reader had no time for are skipped.
template <class T>
class LatestValue {
public:
    explicit LatestValue(const T& initial = {}) : slots{initial, initial, initial} {}

    // The writing thread.
    void write(const T& value) {
        slots[writing] = value;
        // release: pairs with the acquire in update; acquire: the reader has left the slot that comes back.
        writing = shared.exchange(writing | fresh, std::memory_order_acq_rel) & ~fresh;
    }

    // The reading thread. Fetches the newest value and returns whether there was one.
    bool update() {
        if (!(shared.load(std::memory_order_relaxed) & fresh)) return false;
        reading = shared.exchange(reading, std::memory_order_acq_rel) & ~fresh;
        return true;
    }
    const T& get() const { return slots[reading]; }

private:
    static constexpr uint32_t fresh = 4;

    T slots[3];
    uint32_t writing = 0;
    std::atomic<uint32_t> shared = 1;  // the slot between the two threads, and whether it is fresh
    uint32_t reading = 2;
};

}  // namespace Zel::H3M
