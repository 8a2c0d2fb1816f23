#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

#include "plugin/threads/Enqueuer.h"

namespace Zel {

// A lock-free ring buffer of calls from one thread to another. The side that isn't the audio side also
// cancels calls and destroys what they captured.
class NonLockingQueue final : public Enqueuer {
public:
    static constexpr uint32_t defaultCapacity = 4096;

    explicit NonLockingQueue(uint32_t capacity = defaultCapacity) : capacity(capacity) {}  // a power of two

    // One thread at a time. False when the ring is full.
    bool push(Task&& task, const void* tag) override;

    // Makes the calls that are queued when it starts, and returns whether there were any. One thread at a
    // time; a call may re-enter here.
    bool callAll();

    // Cancels the owner's pending calls. Returns how many there were.
    int32_t cancel(const void* tag);
    bool isCalling(const void* tag) const;
    // Destroys the calls that were made: never on the audio side.
    void freeFinished();

private:
    enum class State : uint8_t { Free, Queued, Calling, Cancelled, Finished };
    struct Slot {
        Task task;
        const void* tag = nullptr;
        std::atomic<State> state = State::Free;
    };
    Slot& at(uint32_t place) const { return slots[place & (capacity - 1)]; }

    const uint32_t capacity;
    const std::unique_ptr<Slot[]> slots = std::make_unique<Slot[]>(capacity);
    // Positions in the sequence of all calls; they only ever increase.
    std::atomic<uint32_t> pushed = 0;
    uint32_t called = 0;
    uint32_t freed = 0;
};

}  // namespace Zel
